# Two games with accounts play a time attack on the host's own server, which keeps the best lap for the next.
source "$(dirname "$0")/online.bash"
export CORVANTA_LOGON_PASSWORD=for-this-run

CORVANTA_LOGON_NAME=Anna game host LaunchScripts/hostta.lub
await_line host '^online: in session'
CORVANTA_LOGON_NAME=Bert game guest LaunchScripts/join.lub
ends guest host

same_lines '^top ' host guest
[ "$(awk '/^top / { print $3 }' "$work/host.out" | sort | xargs)" = "Anna Bert" ] || fail "the names in the top ten"
best=$(awk '/^top 1 / { print $5 }' "$work/host.out")
for name in host guest; do
    grep -qE "^ghost 2 (Anna|Bert) $best s" "$work/$name.out" || fail "$name lacks the world's ghost"
    grep -qE "^online: world best (Anna|Bert) $best s" "$work/$name.out" || fail "$name has not said so"
done

scripted_game host <<'END'
dofile("LaunchScripts/online.lub")
online.host(game.mode_net_timeattack, 1)
j4exec.create_timeattacknet()
online.finish()
END
ends host
grep -qE "^ghost 2 (Anna|Bert) $best s" "$work/host.out" || fail "the server has forgotten the best lap"
