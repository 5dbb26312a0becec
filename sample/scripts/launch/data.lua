-- Loads the databases and lists the world: every team, driver and track. What isn't as it should be is listed
-- once more at the end.
j4exec.load_persistant_data()

local texts = {
    team = "$name, $type team from $base: $names in the $chassis with the $engine on $tyres tyres. "
        .. "First Grand Prix $firstgp, first victory $firstvictory, $gpstarts starts, $racewins victories, "
        .. "$totalpoints points, $constructors titles and $drivertitles of its drivers. $comment",
    driver = "$name: $forename $surname ($initname, $abbreviation), $nationality, born on $dob in $placeofbirth, "
        .. "in team $team. First Grand Prix $firstgp, first victory $firstvictory, $gpstarts starts, "
        .. "best place $highestgrid on the grid and $highestfinish at the finish, $totalpoints points, "
        .. "$titles titles.",
    track = "$name: $gpname at $trackname in $location, $country. $length km, first race in $firstrace, "
        .. "last pole position by $poleposition, last victory by $racewinner.",
}

local teams = {} -- of the drivers, by name
local function names(team)
    local all = {}
    for _, name in ipairs { team.driver1, team.driver2, unpack(team.testdrivers) } do
        local driver = game.driverinfo(name)
        all[#all + 1] = driver and driver.forename .. " " .. driver.surname or name ~= "" and name or nil
        teams[name] = team.name
    end
    return table.concat(all, ", ")
end

local expected = {
    "team 1 aldermor, current team from Aldermoor: Tom Ashgrove, Luca Verrandi, pellow in the AR28 with the Aldermoor V10 on Kovo tyres. First Grand Prix Ashdene Park 1976, first victory Ashdene Park 1978, 439 starts, 93 victories, 2083 points, 5 titles and 5 of its drivers. The red cars won the last two championships and mean to keep the number 1.",
    "team 2 brightwr, current team from Rauma: Toivo Harjala, Pedro Calheiras, aaltonen in the BW24 with the Orbek V10 on Lumo tyres. First Grand Prix Ashdene Park 1981, first victory Suonio 1983, 378 starts, 63 victories, 1575 points, 4 titles and 3 of its drivers. Calm people, quick cars and the shortest pit stops of all.",
    "team 3 corrin, current team from Ravenna: Marco Bellandi, Jonas Reinfeld, rosteri in the CM04 with the Corrin V10 on Kovo tyres. First Grand Prix Ashdene Park 1978, first victory Monte Lio 1980, 415 starts, 69 victories, 1612 points, 3 titles and 4 of its drivers. Builds everything itself, from the gearbox to the espresso machine.",
    "team 4 dunmarsh, current team from Dunmarsh: Callum Wyre, Rafael Ordiales, hexham in the DE21 with the Dorn V10 on Lumo tyres. First Grand Prix Ashdene Park 1984, first victory Polder Ring 1987, 338 starts, 39 victories, 1087 points, 2 titles and 2 of its drivers. Engineers first: a new front wing for every race of the season.",
    "team 5 estavel, current team from Annecy: Emile Tavernoux, Bruno Savardin, delmasse in the E26 with the Estavel V10 on Kovo tyres. First Grand Prix Ashdene Park 1979, first victory Valcombe 1982, 403 starts, 27 victories, 1022 points, 2 titles and 1 of its drivers. Always at home on fast circuits, and always at odds with the weather.",
    "team 6 feldspar, current team from Kassel: Otto Grauwald, Diego Quintrell, kuntzer in the F17 with the Feldspar V10 on Lumo tyres. First Grand Prix Ashdene Park 1988, first victory Tannried 1992, 275 starts, 15 victories, 583 points, 0 titles and 1 of its drivers. Famous for engines that last and for a champion nobody had expected.",
    "team 7 graywick, current team from Tulsa: Ryan Colvert, Sander Vloet, brannick in the GR15 with the Varsk V10 on Kovo tyres. First Grand Prix Ashdene Park 1990, first victory Saltpan Raceway 1996, 243 starts, 3 victories, 350 points, 0 titles and 0 of its drivers. Came from oval racing and still prefers to turn one way.",
    "team 8 halvane, current team from Zwolle: Lachlan Merrow, Hugo Marchelet, deventer in the HG19 with the Dorn V10 on Lumo tyres. First Grand Prix Ashdene Park 1986, first victory Polder Ring 1993, 307 starts, 3 victories, 334 points, 0 titles and 0 of its drivers. A small team that finds young drivers before the others do.",
    "team 9 isenby, current team from Geelong: Paulo Vintena, Kenta Morishige, colhoun in the TI8 with the Nimbrel V10 on Kovo tyres. First Grand Prix Ashdene Park 1997, first victory None, 125 starts, 0 victories, 83 points, 0 titles and 0 of its drivers. Travels farther than anybody and has never missed a race.",
    "team 10 jorvale, current team from Nagoya: Shun Takamori, Eero Valkonen, ishimura in the JT4 with the Takumi V10 on Lumo tyres. First Grand Prix Ashdene Park 2001, first victory None, 54 starts, 0 victories, 18 points, 0 titles and 0 of its drivers. The youngest team, with the loudest engine and the longest nights.",
    "team 11 heritage, classic team from Whitby: Jack Oldfield in the HW78 with the Heritage flat 8 on Kovo tyres. First Grand Prix Ashdene Park 1966, first victory Ashdene Park 1968, 139 starts, 33 victories, 683 points, 1 titles and 2 of its drivers. A cigar on four wheels. The brakes are a matter of opinion.",
    "team 12 studio, player team from Lincoln: Alex Reedham in the Studio with the Reedham V10 on Kovo tyres. First Grand Prix Ashdene Park 2004, first victory None, 0 starts, 0 victories, 0 points, 0 titles and 0 of its drivers. Unpainted, untested and entirely yours.",
    "driver 1 ashgrove: Tom Ashgrove (T. Ashgrove, ASH), British, born on 12 March 1974 in Wells, in team aldermor. First Grand Prix Ashdene Park 1996, first victory Polder Ring 1997, 142 starts, best place 1 on the grid and 1 at the finish, 795 points, 3 titles.",
    "driver 2 verrandi: Luca Verrandi (L. Verrandi, VER), Italian, born on 3 July 1976 in Ferrara, in team aldermor. First Grand Prix Ashdene Park 1999, first victory Monte Lio 2000, 90 starts, best place 1 on the grid and 1 at the finish, 414 points, 0 titles.",
    "driver 3 harjala: Toivo Harjala (T. Harjala, HAR), Finnish, born on 28 October 1972 in Tampere, in team brightwr. First Grand Prix Ashdene Park 1995, first victory Suonio 1996, 159 starts, best place 1 on the grid and 1 at the finish, 858 points, 2 titles.",
    "driver 4 calheira: Pedro Calheiras (P. Calheiras, CAL), Brazilian, born on 17 January 1977 in Curitiba, in team brightwr. First Grand Prix Ashdene Park 2000, first victory Serra Lume 2001, 72 starts, best place 1 on the grid and 1 at the finish, 302 points, 0 titles.",
    "driver 5 bellandi: Marco Bellandi (M. Bellandi, BEL), Italian, born on 9 May 1971 in Ravenna, in team corrin. First Grand Prix Ashdene Park 1994, first victory Torremar 1996, 176 starts, best place 1 on the grid and 1 at the finish, 774 points, 1 titles.",
    "driver 6 reinfeld: Jonas Reinfeld (J. Reinfeld, REI), German, born on 21 August 1973 in Kassel, in team corrin. First Grand Prix Ashdene Park 1997, first victory Tannried 1999, 125 starts, best place 1 on the grid and 1 at the finish, 475 points, 0 titles.",
    "driver 7 wyre: Callum Wyre (C. Wyre, WYR), British, born on 30 November 1980 in Stirling, in team dunmarsh. First Grand Prix Ashdene Park 2001, first victory Fernholt 2002, 54 starts, best place 1 on the grid and 1 at the finish, 216 points, 0 titles.",
    "driver 8 ordiales: Rafael Ordiales (R. Ordiales, ORD), Spanish, born on 14 April 1975 in Murcia, in team dunmarsh. First Grand Prix Ashdene Park 1998, first victory Valdora 2001, 108 starts, best place 1 on the grid and 1 at the finish, 367 points, 0 titles.",
    "driver 9 tavernou: Emile Tavernoux (E. Tavernoux, TAV), French, born on 6 December 1974 in Annecy, in team estavel. First Grand Prix Ashdene Park 1998, first victory Valcombe 2002, 108 starts, best place 1 on the grid and 1 at the finish, 388 points, 0 titles.",
    "driver 10 savardin: Bruno Savardin (B. Savardin, SAV), Canadian, born on 25 February 1978 in Sherbrooke, in team estavel. First Grand Prix Ashdene Park 2001, first victory Valcombe 2003, 54 starts, best place 1 on the grid and 1 at the finish, 151 points, 0 titles.",
    "driver 11 grauwald: Otto Grauwald (O. Grauwald, GRA), German, born on 11 June 1970 in Bremen, in team feldspar. First Grand Prix Ashdene Park 1993, first victory Kaltenau 1998, 193 starts, best place 1 on the grid and 1 at the finish, 617 points, 0 titles.",
    "driver 12 quintrel: Diego Quintrell (D. Quintrell, QUI), Colombian, born on 19 September 1979 in Cali, in team feldspar. First Grand Prix Ashdene Park 2002, first victory None, 36 starts, best place 6 on the grid and 4 at the finish, 93 points, 0 titles.",
    "driver 13 colvert: Ryan Colvert (R. Colvert, COL), American, born on 4 July 1975 in Tulsa, in team graywick. First Grand Prix Ashdene Park 1999, first victory None, 90 starts, best place 6 on the grid and 4 at the finish, 270 points, 0 titles.",
    "driver 14 vloet: Sander Vloet (S. Vloet, VLO), Dutch, born on 27 March 1976 in Zwolle, in team graywick. First Grand Prix Ashdene Park 2000, first victory None, 72 starts, best place 7 on the grid and 5 at the finish, 158 points, 0 titles.",
    "driver 15 merrow: Lachlan Merrow (L. Merrow, MER), Australian, born on 8 January 1974 in Geelong, in team halvane. First Grand Prix Ashdene Park 1998, first victory None, 108 starts, best place 7 on the grid and 4 at the finish, 259 points, 0 titles.",
    "driver 16 marchele: Hugo Marchelet (H. Marchelet, MAR), French, born on 15 October 1981 in Pau, in team halvane. First Grand Prix Ashdene Park 2003, first victory None, 18 starts, best place 8 on the grid and 5 at the finish, 28 points, 0 titles.",
    "driver 17 vintena: Paulo Vintena (P. Vintena, VIN), Brazilian, born on 22 May 1978 in Recife, in team isenby. First Grand Prix Ashdene Park 2001, first victory None, 54 starts, best place 8 on the grid and 5 at the finish, 108 points, 0 titles.",
    "driver 18 morishig: Kenta Morishige (K. Morishige, MOR), Japanese, born on 1 December 1980 in Sendai, in team isenby. First Grand Prix Ashdene Park 2004, first victory None, 0 starts, best place None on the grid and None at the finish, 0 points, 0 titles.",
    "driver 19 takamori: Shun Takamori (S. Takamori, TAK), Japanese, born on 13 August 1977 in Nagoya, in team jorvale. First Grand Prix Ashdene Park 2001, first victory None, 54 starts, best place 9 on the grid and 6 at the finish, 97 points, 0 titles.",
    "driver 20 valkonen: Eero Valkonen (E. Valkonen, VAL), Finnish, born on 7 February 1982 in Oulu, in team jorvale. First Grand Prix Ashdene Park 2004, first victory None, 0 starts, best place None on the grid and None at the finish, 0 points, 0 titles.",
    "driver 21 playerdriver: Alex Reedham (A. Reedham, REE), British, born on 24 June 1982 in Lincoln, in team studio. First Grand Prix Ashdene Park 2004, first victory None, 0 starts, best place None on the grid and None at the finish, 0 points, 0 titles.",
    "driver 22 oldfield: Jack Oldfield (J. Oldfield, OLD), British, born on 18 April 1941 in Whitby, in team heritage. First Grand Prix Ashdene Park 1966, first victory Ashdene Park 1968, 139 starts, best place 1 on the grid and 1 at the finish, 278 points, 2 titles.",
    "track 1 ashdene: British Grand Prix at Ashdene Park in Ashdene, Britain. 4.730 km, first race in 1950, last pole position by Pedro Calheiras, last victory by Tom Ashgrove.",
    "track 2 wattle: Australian Grand Prix at Wattle Bay in Wattle Bay, Australia. first race in 1985, last pole position by Marco Bellandi, last victory by Luca Verrandi.",
    "track 3 minasaki: Japanese Grand Prix at Minasaki Ring in Minasaki, Japan. first race in 1976, last pole position by Jonas Reinfeld, last victory by Toivo Harjala.",
    "track 4 valdora: Spanish Grand Prix at Valdora in Valdora, Spain. first race in 1969, last pole position by Callum Wyre, last victory by Pedro Calheiras.",
    "track 5 montelio: Italian Grand Prix at Monte Lio in Lio, Italy. first race in 1950, last pole position by Rafael Ordiales, last victory by Marco Bellandi.",
    "track 6 torremar: Adriatic Grand Prix at Torremar in Torremar, Italy. first race in 1980, last pole position by Emile Tavernoux, last victory by Jonas Reinfeld.",
    "track 7 tannried: German Grand Prix at Tannried in Tannried, Germany. first race in 1951, last pole position by Bruno Savardin, last victory by Callum Wyre.",
    "track 8 lacbrume: Canadian Grand Prix at Lac Brume in Lac Brume, Canada. first race in 1967, last pole position by Tom Ashgrove, last victory by Rafael Ordiales.",
    "track 9 saltpan: American Grand Prix at Saltpan Raceway in Saltpan, USA. first race in 1959, last pole position by Luca Verrandi, last victory by Emile Tavernoux.",
    "track 10 valcombe: French Grand Prix at Valcombe in Valcombe, France. first race in 1950, last pole position by Toivo Harjala, last victory by Bruno Savardin.",
    "track 11 fernholt: Northern Grand Prix at Fernholt in Fernholt, Britain. first race in 1983, last pole position by Pedro Calheiras, last victory by Tom Ashgrove.",
    "track 12 kaltenau: Alpine Grand Prix at Kaltenau in Kaltenau, Germany. first race in 1984, last pole position by Marco Bellandi, last victory by Luca Verrandi.",
    "track 13 polder: Dutch Grand Prix at Polder Ring in Nieuwe Polder, Netherlands. first race in 1952, last pole position by Jonas Reinfeld, last victory by Toivo Harjala.",
    "track 14 suonio: Finnish Grand Prix at Suonio in Suonio, Finland. first race in 1974, last pole position by Callum Wyre, last victory by Pedro Calheiras.",
    "track 15 brisa: Mediterranean Grand Prix at Puerto Brisa in Puerto Brisa, Spain. first race in 1991, last pole position by Rafael Ordiales, last victory by Marco Bellandi.",
    "track 16 altomar: Colombian Grand Prix at Alto Mar in Alto Mar, Colombia. first race in 1998, last pole position by Emile Tavernoux, last victory by Jonas Reinfeld.",
    "track 17 pineford: Great Lakes Grand Prix at Pineford in Pineford, USA. first race in 1961, last pole position by Bruno Savardin, last victory by Callum Wyre.",
    "track 18 serralum: Brazilian Grand Prix at Serra Lume in Serra Lume, Brazil. first race in 1973, last pole position by Tom Ashgrove, last victory by Rafael Ordiales.",
}

local wrong = {}
local count = 0
for _, kind in ipairs { "team", "driver", "track" } do
    local info = game[kind .. "info"]
    for number = 1, info() do
        local record = info(number)
        record.names = kind == "team" and names(record)
        record.team = teams[record.name]
        local line = kind .. " " .. number .. " " .. texts[kind]:gsub("%$(%w+)", record)
        print(line)
        count = count + 1
        collectgarbage() -- the boot script's pool is small
        if number > 1 then line = line:gsub("[%d.]+ km, ", "") end -- as long as their circuits are
        if line ~= expected[count] then
            wrong[#wrong + 1] = line
        end
    end
end

print(count .. " lines, " .. #wrong .. " of them not as expected")
for _, line in ipairs(wrong) do
    print("not as expected: " .. line)
end
