-- Numbers of the interface sounds. They are indices of the list `uiEffect` in the scene "match".
--   game.MusicHandler.Instance:PlayerUISoundEffect(uiSounds.win)

return {click = 0, hover = 1, back = 2, countdown = 3, go = 4, win = 5, points = {6, 7, 8}}
