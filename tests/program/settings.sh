# Scripts read and change every setting; what can't be set stays as it was.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

run 0 LaunchScripts/settings.lub
sed -n '/^-- Options/,$p' "$work/output" >"$work/lines"
same lines <<'END'
-- Options
widescreen false, asked true, reads true
screenshift 0 0, asked 8 -4, reads 8 -4
screenshift 0 0, asked -5000 5000, reads -720 1987
audiomode 1, asked 2, reads 2
volumesfx 0.5, asked 0.25, reads 0.25
volumemusic 0.5, asked 0.25, reads 0.25
volumefrontendmusic 0.5, asked 0.25, reads 0.25
volumecommentrytv 1, asked 0.25, reads 0.25
volumecommentrypit 1, asked 0.25, reads 0.25
volumemusic 0.5, asked 1.5, reads 1
volumemusic 0.5, asked -0.2, reads 0
language 0, asked 2, reads 2
climate 0, asked 4, reads 4
difficulty 1, asked 3, reads 3
difficulty 1, asked 9, reads 1
gearbox 0, asked 1, reads 1
-- Levels of difficulty
rules 0 false, asked true, reads true
rules 1 false, asked true, reads true
rules 2 true, asked false, reads false
rules 3 true, asked false, reads false
damage 0 false, asked true, reads true
damage 1 false, asked true, reads true
damage 2 false, asked true, reads true
damage 3 true, asked false, reads false
failures 0 false, asked true, reads true
failures 1 false, asked true, reads true
failures 2 false, asked true, reads true
failures 3 true, asked false, reads false
fuelusage 0 false, asked true, reads true
fuelusage 1 false, asked true, reads true
fuelusage 2 true, asked false, reads false
fuelusage 3 true, asked false, reads false
absbrakes 0 true, asked false, reads false
absbrakes 1 true, asked false, reads false
absbrakes 2 true, asked false, reads false
absbrakes 3 false, asked true, reads true
brakewear 0 false, asked true, reads true
brakewear 1 false, asked true, reads true
brakewear 2 true, asked false, reads false
brakewear 3 true, asked false, reads false
brakeassistant 0 true, asked false, reads false
brakeassistant 1 false, asked true, reads true
brakeassistant 2 false, asked true, reads true
brakeassistant 3 false, asked true, reads true
tyrewear 0 false, asked true, reads true
tyrewear 1 false, asked true, reads true
tyrewear 2 true, asked false, reads false
tyrewear 3 true, asked false, reads false
tyreheating 0 false, asked true, reads true
tyreheating 1 false, asked true, reads true
tyreheating 2 true, asked false, reads false
tyreheating 3 true, asked false, reads false
tyregrip 0 0, asked 300, reads 255
aidifficulty 2 2, asked 3, reads 3
racedistance 3 0.1, asked 0.5, reads 0.5
rules 4 nothing, asked true, reads nothing
-- Game
gamemode 0, asked 7, reads 7
playercount 1, asked 2, reads 2
playercount 1, asked 5, reads 1
entrantcount 20, asked 12, reads 12
entrantcount 20, asked 21, reads 20
lapcount 0, asked 50, reads 50
lapcount 0, asked -1, reads 4294967295
longturnlength false, asked true, reads true
track 1, asked minasaki, reads 3
track 1, asked 18, reads 18
track 1, asked 19, reads 1
track 1, asked nowhere, reads 1
grid 1 ashgrove aldermor
grid 2 verrandi aldermor
grid 3 harjala brightwr
grid 4 calheira brightwr
grid 5 bellandi corrin
grid 6 reinfeld corrin
grid 7 wyre dunmarsh
grid 8 ordiales dunmarsh
grid 9 tavernou estavel
grid 10 savardin estavel
grid 11 grauwald feldspar
grid 12 quintrel feldspar
grid 13 colvert graywick
grid 14 vloet graywick
grid 15 merrow halvane
grid 16 marchele halvane
grid 17 vintena isenby
grid 18 morishig isenby
grid 19 takamori jorvale
grid 20 valkonen jorvale
grid 1 ashgrove aldermor, asked harjala brightwr, reads harjala brightwr
grid 21 nothing, asked harjala brightwr, reads nothing
-- Players
playername none, asked Alex, reads Alex
playername none, asked long long long long long long long long , reads long long long long long long l
playercurrent 1, asked 2, reads 2
playercurrent 1, asked 5, reads 1
playerteam none, asked corrin, reads corrin
playerdriver none, asked bellandi, reads bellandi
-- Controllers
controllerpriority 1, asked 2, reads 2
controllercurrent 0, asked 2, reads 2
controllercurrent 0, asked 3, reads 0
controllerconfig 0 0, asked 2, reads 2
controllervibration 0 false, asked true, reads true
controllerforcefeedback 1 true, asked false, reads false
controllersensitivity 2 0, asked 3, reads 3
controllersensitivity 3 nothing, asked 3, reads nothing
-- Profile
hudposition true, asked false, reads false
hudpositionfeed true, asked false, reads false
hudlapcounter true, asked false, reads false
hudlaptime true, asked false, reads false
hudcornerindicators true, asked false, reads false
hudflags true, asked false, reads false
hudmechanical true, asked false, reads false
staticcockpitcam false, asked true, reads true
reward_streetcircuit false, asked true, reads true
reward_altintro false, asked true, reads true
hudcircuitmap 2, asked 1, reads 1
hudspeedunits 0, asked 1, reads 1
reward_classiccar 1 false, asked true, reads true
reward_classiccar 2 false, asked true, reads true
reward_classiccar 3 false, asked true, reads true
reward_classiccar 4 false, asked true, reads true
reward_classiccar 5 false, asked true, reads true
reward_classiccar 6 nothing, asked true, reads nothing
-- What the scripts keep
needs_language_select true, asked false, reads false
career_mode false, asked true, reads true
season_quit false, asked true, reads true
arcade_season_finished false, asked true, reads true
unlock_altintro false, asked true, reads true
unlock_classiccar 0, asked 3, reads 3
IsDemoEnd, asked 1, reads true
-- Network
initmode 0, asked 2, reads 2
sessionname none, asked Sunday race, reads Sunday race
clientname none, asked Alex, reads Alex
minplayers 0, asked 2, reads 2
maxplayers 0, asked 8, reads 8
tasessionmode 0, asked 2, reads 2
tatimelimit 0, asked 90.5, reads 90.5
taturnlimit 0, asked 5, reads 5
quit false, asked true, reads true
game: 87 methods, 62 constants
net: 9 methods, 5 constants
Shutting down Corvanta......
END
