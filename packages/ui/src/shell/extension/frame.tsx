import '../../look.css'
import { SHARED } from './shared.ts'

/* The page in the frame. It gets the screen’s script, theme and route from the window. */
globalThis.__tessaryScreen = SHARED
