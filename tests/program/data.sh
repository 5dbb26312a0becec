# The databases load and hold what the script knows of them; the console shows this and nothing else.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

run 0 LaunchScripts/data.lub
grep -vE '^(team|driver|track) [0-9]+ ' "$work/output" >"$work/lines"
same lines <<'END'
Heaps - Small: 3145728	String: 327680	Large: 25165824



   ____ ___  ______     ___    _   _ _____  _
  / ___/ _ \|  _ \ \   / / \  | \ | |_   _|/ \
 | |  | | | | |_) \ \ / / _ \ |  \| | | | / _ \
 | |__| |_| |  _ < \ V / ___ \| |\  | | |/ ___ \
  \____\___/|_| \_\ \_/_/   \_\_| \_| |_/_/   \_\

                         ______
      ___       ________/  oo  \________      ___
     /   \_____/_______________________/_____/   \
     \___/                                   \___/
  ===================================================


0, Normal, Playable, 0, 0
J4200X: over-riding bootscript with: LaunchScripts/data.lub
BLAH skyCheck 2
BLAH arcadeSkyCheck 4
BLAH skyCheck 0
BLAH arcadeSkyCheck 5
BLAH skyCheck 1
BLAH arcadeSkyCheck 6
BLAH skyCheck 3
BLAH arcadeSkyCheck 7
BLAH skyCheck 3
BLAH arcadeSkyCheck 8
BLAH skyCheck 3
BLAH arcadeSkyCheck 9
BLAH skyCheck 2
BLAH arcadeSkyCheck 4
BLAH skyCheck 0
BLAH arcadeSkyCheck 5
BLAH skyCheck 0
BLAH arcadeSkyCheck 6
BLAH skyCheck 2
BLAH arcadeSkyCheck 7
BLAH skyCheck 2
BLAH arcadeSkyCheck 8
BLAH skyCheck 2
BLAH arcadeSkyCheck 9
BLAH skyCheck 2
BLAH arcadeSkyCheck 4
BLAH skyCheck 2
BLAH arcadeSkyCheck 5
BLAH skyCheck 3
BLAH arcadeSkyCheck 6
BLAH skyCheck 0
BLAH arcadeSkyCheck 7
BLAH skyCheck 0
BLAH arcadeSkyCheck 8
BLAH skyCheck 0
BLAH arcadeSkyCheck 9
52 lines, 0 of them not as expected
Shutting down Corvanta......
END
