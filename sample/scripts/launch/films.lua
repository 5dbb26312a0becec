-- Shows both kinds of film, and what happens when one is missing. The screen's script is frontend/films.lua.
dofile("LaunchScripts/language.lub")
j4frontend.load("Frontend/Graphs/films.grf")
j4frontend.activate("films")
while j4frontend.frame(true) do j4frontend.end_frame() end
j4frontend.delete("films")
