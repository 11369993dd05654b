import { bodyOf, type Door } from '#packages/engine'
import { canvasSettings, changeCanvas } from './canvas-settings.ts'
import { keepPictures } from './pictures.ts'

/** The canvas’s settings, and its drawings as pictures. */
export function canvasRoutes(door: Door): void {
  door.get('/lab/canvas/settings', (c) => c.json(canvasSettings()))

  door.post('/lab/canvas/settings', async (c) => c.json(changeCanvas(await bodyOf(c))))

  door.post('/lab/canvas/picture', async (c) => {
    const { path, png, svg } = await bodyOf(c)
    const { made, line } = await keepPictures(typeof path === 'string' ? path : '', png, svg)
    return c.json({ ok: true, made, line })
  })
}
