#!/bin/sh
# cmake/compile.sh FOLDER COMPILER ARGUMENTS: compiles through ccache, so that several work trees below one roof share
# their results. A precompiled header has 100 MB and differs with each compilation; ccache goes by a sum of what is in it.
export CCACHE_BASEDIR="$1" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
shift
for output; do
    case "$output" in
    *.gch)
        "$@" || exit
        # The dependencies that the compiler has listed, but for the system's, which go with its packages.
        { "$1" --version | head -n 1
          for word; do case "$word" in /* | *.gch* | -I* | -isystem) ;; *) echo "$word" ;; esac; done
          tr -s ' \\' '\n\n' < "$output.d" | grep -v -e '^/usr/' -e ':$' | sort -u | xargs cat
        } | sha1sum > "$output.sum"
        exit
        ;;
    esac
done
exec ccache "$@"
