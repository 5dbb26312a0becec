# The scripts that show the HUD, the television's cameras and its board run to their ends, and miss no file or text.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind
for script in "hud: 750 frames" "tv: 1500 frames" "results: 900 frames"; do
    run 0 "LaunchScripts/${script%%:*}.lub"
    only '^(hud|tv|results):|missing|damaged' told
    same told <<<"$script"
done
