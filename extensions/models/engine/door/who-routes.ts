import { isRecord, present, TessaryError } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { rememberPick } from '../threed-pick.ts'
import { defaultsView } from '../who/defaults-view.ts'
import { press } from './press.ts'

/** Who does each kind of work. */
export function whoRoutes(door: Door) {
  door.get('/models/who', async (c) => c.json(await defaultsView()))
  door.put('/models/who/:app/:role', async (c) => {
    const { app, role } = c.req.param()
    const { by } = await bodyOf(c)
    const outcome = await pressDefault({ app, role, ...(isRecord(by) && { by }) })
    return c.json({ ...(await defaultsView()), ...outcome })
  })
}

/** A refusal is shown beside the rows as they stand. */
async function pressDefault(input: { app: string; role: string; by?: object }) {
  try {
    const { summary: line, data } = await press('models.set_default', input)
    // 3D starts its next model on the pick that was set last.
    if (input.app === 'threed') rememberPick(isRecord(data) ? String(data.id ?? '') : '')
    return { ok: true, line }
  } catch (error) {
    if (!(error instanceof TessaryError)) throw error
    const { line, fix } = error
    return present({ ok: false, line, fix })
  }
}
