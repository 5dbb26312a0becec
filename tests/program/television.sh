# The scripts that show the HUD, the television's cameras and its board run to their ends, and miss no file or text.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind
for script in "hud: 750 frames" "tv: 1500 frames" "results: 900 frames"; do
    run 0 "LaunchScripts/${script%%:*}.lub"
    only '^(hud|tv|results):|missing|damaged' told
    same told <<<"$script"
done

# So does the script of the ceremonies, and the podium gives its memory back.
run 0 LaunchScripts/ceremony.lub
only '^ceremony:|missing|damaged|^Podium leaked : [1-9]' told
same told <<END
ceremony: grid walk 400 frames
ceremony: podium 500 frames
END
grep -q '^Podium leaked : ' "$work/output"
