#!/bin/sh
# cmake/compile.sh FOLDER COMPILER ARGUMENTS: compiles through ccache, so that several work trees in one folder share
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
          # A blank within a name has a backslash before it.
          sed 's/\\ /\t/g' "$output.d" | tr -s ' \\\t' '\n\n ' | grep -v -e '^/usr/' -e ':$' | sort -u | xargs -d '\n' cat
        } | sed "s#$CCACHE_BASEDIR/##g" | sha1sum > "$output.sum"  # the same in every work tree
        exit
        ;;
    esac
done
exec ccache "$@"
