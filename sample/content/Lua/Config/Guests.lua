-- Players that the server plays. Fights.table tells what the columns mean. They fight away from the places that quests of the
-- first levels lead to. There they also turn into giants and ride bears, which a new player would take for monsters.
t_guest = {
    {name = "Clara", job = 2, map = 1003, at = {38, 15}, facing = 300, magicKey = 1, rank = 90, routine = {
        {rest = 4}, {buff = 6}, {wear = 2002},
        {say = {"My new coat is warm: {item:2002}", "Winter may come: I have {item:2002}!", "Who else goes to the boars today?",
                "I have counted the boars. They are more than yesterday."}},
        {rest = 12}, {walk = {23, 40}}, {fight = 60},
        {say = {"And now look how cold I can be!", "Boars freeze so nicely.", "Careful, it is slippery around me!",
                "Whoever wants cold lemonade, come to me."}},
        {buff = 20, seconds = 3}, {fight = 60}, {walk = {38, 15}}, {wear = 2001}, {rest = 10},
    }},
    {name = "Dorian", job = 4, map = 1001, at = {27, 22}, facing = 90, crossbow = 1, routine = {
        {ride = 1, seconds = 2}, {walk = {12, 22}}, {walk = {12, 12}}, {walk = {27, 10}}, {ride = 0, seconds = 5},
        {walk = {27, 22}}, {rest = 5},
    }},
    {name = "Emil", job = 1, map = 1003, at = {37, 9}, wing = 1, vip = 2, title = 1, routine = {
        {rest = 12},
        {say = {"Who comes along to the slimes? I have enough {item:2} for two.", "It is too quiet here. Who comes along?",
                "My sword is bored. Is anybody going to the slimes?", "Two strike harder than one. Who comes along?",
                "Slimes again, and nobody to talk to. Who helps me?"}},
        {team = true, seconds = 15},
        {ride = 1, seconds = 2}, {walk = {38, 15}}, {ride = 0, seconds = 2}, {walk = {27, 29}}, {fight = 25}, {walk = {38, 15}},
        {leave = 15}, {rest = 5},
    }},
    {name = "Greta", job = 2, map = 1007, at = {27, 9}, magicKey = 1, routine = {
        {rest = 3}, {walk = {28, 22}}, {fight = 60},
    }},
    {name = "Henrik", job = 1, map = 1007, at = {31, 9}, title = 1, routine = {
        {rest = 6}, {walk = {30, 16}}, {walk = {34, 24}}, {fight = 60},
    }},
    {name = "Frida", job = 3, map = 1002, at = {33, 8}, title = 90, formation = 1, routine = {
        {rest = 5}, {walk = {39, 18}}, {fight = 15}, {walk = {33, 8}},
    }},
}
