#!/usr/bin/env bash
# Fails when two stored values are declared with one key (core/Stored.h), since each would overwrite what the other stores;
# when a declared one is written past its declaration, which would go on to answer what it had; and when two files know a
# key by name, since each would have to know what the other does with it.
cd "$(dirname "$0")/.."

mapfile -t sources < <(find src -name '*.h' -o -name '*.cpp')
perl -0777 -ne '
    s{^\s*//.*$}{}mg;
    my $key = qr/\s*(?:LogOut::\w+\(\s*)?"(\w+)"/;
    while (/\bStored(?:List|Queue|<[^;{}()]*?>)\s*(?:&?\s*\w+)?\s*[({]$key/g) {
        push @{$declared{$1}}, $ARGV;
        # Others that are declared with it.
        push @{$declared{$1}}, $ARGV while /\G(?:[^;{}]|\{[^{}]*\})*\}\s*,\s*\w+\{$key/gc;
    }
    while (/\bDB::Set\w+\(\s*"(\w+)"/g) { push @{$written{$1}}, $ARGV }
    while (/\b(?:DB|LogOut)::\w+\(\s*"(\w+)"/g) { $named{$1}{$ARGV} = 1 }
    END {
        die "no stored value was found\n" unless %declared;
        for (sort keys %declared) {
            if (@{$declared{$_}} > 1) {
                print "two stored values have the key $_: @{$declared{$_}}\n";
                $bad = 1;
            }
            if ($written{$_}) {
                print "$_ is written past its declaration in $declared{$_}[0]: @{$written{$_}}\n";
                $bad = 1;
            }
        }
        for my $key (keys %declared) { $named{$key}{$_} = 1 for @{$declared{$key}} }
        for (sort keys %named) {
            my @files = sort keys %{$named{$_}};
            next if @files < 2;
            print "the key $_ is named in @files\n";
            $bad = 1;
        }
        exit $bad;
    }' "${sources[@]}"
