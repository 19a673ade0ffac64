#!/usr/bin/env bash
# Runs programs one after the other, with a PostgreSQL of their own that is gone afterwards.
set -euo pipefail
# Two at a time would want the same port. The lock isn't handed on: a server that outlives a test that was killed would keep it.
exec flock -o "${TMPDIR:-/tmp}/with-postgres.lock" pg_virtualenv -t -o fsync=off -o full_page_writes=off bash -ec 'for program; do "$program" --gtest_brief=1; done' bash "$@"
