#!/usr/bin/env perl
# Fails where a file of src/ or tests/ uses a name that none of its headers declares. The compiler doesn't see that, since
# it reads several files as one (units.cmake): what a file lacks, the one before it may have brought. Here each file is read
# for itself, with the headers that it includes and those that these include.
use strict;
use warnings;
use File::Basename;

chdir dirname(__FILE__) . "/..";

# Standard names, and the header that brings them. Those of Standard.h are there for everybody.
my %standard = map { my ($header, @names) = split; map { $_ => $header } @names } (
    "any any any_cast",
    "atomic atomic atomic_flag",
    "bit bit_cast bit_ceil countl_zero countr_zero has_single_bit popcount",
    "charconv from_chars to_chars",
    "condition_variable condition_variable condition_variable_any",
    "fstream fstream ifstream ofstream",
    "future async future promise",
    "iomanip put_time setfill setprecision setw",
    "iostream cerr cin cout",
    "list list",
    "mutex call_once lock_guard mutex once_flag recursive_mutex scoped_lock unique_lock",
    "numeric accumulate gcd iota reduce",
    "random bernoulli_distribution discrete_distribution minstd_rand mt19937 mt19937_64 random_device uniform_int_distribution",
    "regex regex regex_match regex_replace regex_search smatch",
    "thread jthread this_thread thread",
);

my (@files, %number, %includes, %system, %words, %uses, %own, %asked, %defines);

sub Read {
    my $file = shift;
    open my $stream, "<", $file or die "$file: $!\n";
    my $text = do { local $/; <$stream> };
    while ($text =~ /^#include ([<"])([^">]+)/mg) {
        if ($1 eq "<") {
            $system{$file}{$2} = 1;
        } else {
            my $header = $2;
            my ($found) = grep { -f } "src/$header", "tests/$header", dirname($file) . "/$header";
            push @{$includes{$file}}, $found if $found;
        }
    }
    # Templates of a header name in its comments what they ask of the types that they are used with.
    if ($file =~ /\.h$/) {
        for my $comment ($text =~ m{//([^\n]*)}g) { $asked{$file}{$_} = 1 for $comment =~ /\b([A-Z]\w+)/g }
    }
    $text =~ s{//[^\n]*|/\*.*?\*/|R"\((?:.*?)\)"|"(?:\\.|[^"\\\n])*"|'(?:\\.|[^'\\\n])'|^#[^\n]*}{ }gsm;
    $text =~ s/\b(?:benchmark|testing)::\w+|\bINSTANTIATE\w*\(\w+//g;
    # Names with a line below are of libraries.
    $words{$file} = {map { $_ => 1 } grep { !/_/ } $text =~ /\b([A-Z]\w+)/g};
    # What the file declares: types, the members of enumerations, and whatever stands behind a type.
    $own{$file}{$1} = 1 while $text =~ /\b(?:class|struct|enum|union|using|typename|concept|namespace)[\s.]+(?:\w+::)*([A-Z]\w+)/g;
    while ($text =~ /\benum\b[^;{]*\{([^}]*)\}/g) {
        my $members = $1;
        $own{$file}{$1} = 1 while $members =~ /\b([A-Z]\w+)/g;
    }
    while ($text =~ /(\w+|[>\]])[\s&*]+([A-Z]\w+)\s*(?=[\[({=;,:)])/g) {
        $own{$file}{$2} = 1 if $1 !~ /^(?:return|co_return|throw|case|new|else)$/;
    }
    $own{$file}{$1} = 1 while $text =~ /(?:,\s*\*?|\(\*)([A-Z]\w+)\s*(?=[={;\[])/g;
    $own{$file}{$1} = 1 while $text =~ /\bTEST\(([A-Z]\w+)/g;
    # Lists of variables, and the parameters of templates.
    for my $list ($text =~ /^ *[\w:<>]+ [^()\n]*,[^()\n]*; *$|\btemplate <[^\n]*>$/mg) {
        $own{$file}{$1} = 1 while $list =~ /[ ,]([A-Z]\w+)\s*(?=[,;>{=])/g;
    }
    $defines{$1}{$file} = 1 while $text =~ /\b(?:class|struct|enum(?: class)?|union|namespace)\s+(?:\w+::)*([A-Z]\w+)[^;(){}=]*\{/g;
    $defines{$1}{$file} = 1 while $text =~ /\busing\s+([A-Z]\w+) =/g;
    $uses{$file}{$1} = 1 while $text =~ /(?<!\w::)(?<![.>])\b([A-Z]\w+)::/g;
    $uses{$file}{"std::$1"} = 1 while $text =~ /\bstd::(\w+)/g;
}

chomp(@files = sort `find src tests -name '*.h' -o -name '*.cpp'`);
die "no files to check\n" unless @files;
Read($_) for @files;

my %closure;
sub Closure {
    my $file = shift;
    return $closure{$file} if $closure{$file};
    my (%seen, @next);
    @next = $file;
    while (defined(my $one = pop @next)) {
        push @next, @{$includes{$one} // []} unless $seen{$one}++;
    }
    return $closure{$file} = \%seen;
}

# Which headers speak of a name.
my (%headers, %declared);
for my $file (grep { /\.h$/ } @files) {
    push @{$headers{$_}}, $file for keys %{$words{$file}};
    $declared{$_} //= $file for keys %{$own{$file}};
}

my $bad = 0;
for my $file (@files) {
    next if grep { $system{$file}{$_} } "gif_lib.h", "benchmark/benchmark.h";  # whose names look like ours
    my $seen = Closure($file);
    for my $name (sort keys %{$words{$file}}) {
        next if !$declared{$name} || $own{$file}{$name} || $asked{$file}{$name};
        my $isKnown = grep { $seen->{$_} && $_ ne $file } @{$headers{$name}};
        # A type that was only announced has no members.
        $isKnown = grep { $seen->{$_} } keys %{$defines{$name}} if $isKnown && $uses{$file}{$name} && $defines{$name};
        next if $isKnown;
        print "$file uses $name and includes no header that declares it, such as $declared{$name}\n";
        $bad = 1;
    }
    for my $name (sort grep { /^std::/ } keys %{$uses{$file}}) {
        my $header = $standard{substr $name, 5} or next;
        next if grep { $system{$_}{$header} } keys %$seen;
        print "$file uses $name without <$header>\n";
        $bad = 1;
    }
}
exit $bad;
