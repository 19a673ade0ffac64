#!/usr/bin/env bash
# Fails when two stored values are declared with one key (core/Stored.h): each would overwrite what the other stores.
cd "$(dirname "$0")/.."

mapfile -t sources < <(grep -rl --include='*.h' --include='*.cpp' 'Stored' src)
perl -0777 -ne '
    while (/\bStored(?:List|<[^;{}()]*?>)\s*(?:&?\s*\w+)?\s*[({]\s*"(\w+)"/g) { push @{$places{$1}}, $ARGV }
    END {
        for (sort keys %places) {
            next if @{$places{$_}} < 2;
            print "two stored values have the key $_: @{$places{$_}}\n";
            $bad = 1;
        }
        exit $bad;
    }' "${sources[@]}"
