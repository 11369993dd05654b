import '../../look.css'
import { createRoot } from 'react-dom/client'
import { catchStrays } from '../catch-strays.ts'
import { wearTheme } from '../theme.ts'
import { OwnWindow } from './own-window.tsx'
import { pageForPicture } from './page-for-picture.ts'
import { pageFromWindow } from './page-from-window.ts'
import { SHARED } from './shared.ts'

/*
 * The page that draws an extension’s screen: in the window’s frame, or for a picture of it.
 */

// No policy keeps these from telling others what the screen knows.
for (const name of ['RTCPeerConnection', 'webkitRTCPeerConnection']) {
  Reflect.deleteProperty(globalThis, name)
}
globalThis.__tessaryScreen = SHARED
catchStrays()

const { __look: look } = globalThis
const drawing = Promise.withResolvers<void>()
if (look) globalThis.__lookReady = drawing.promise

const page = look ? pageForPicture(look) : await pageFromWindow()
if (page.theme) wearTheme(page.theme)
const place = document.body.firstElementChild
if (!place) throw new Error('the page has no place for a screen')
const screen = page.load()
// Then its failure is what there is to see.
screen.catch(() => drawing.resolve())
createRoot(place).render(<OwnWindow page={page} screen={screen} onDrawn={drawing.resolve} />)
