import { rm } from 'node:fs/promises'
import { badInput, isRecord } from '#packages/contracts'
import type { Door } from '#packages/engine'
import { importStream } from '../library/import-stream.ts'
import { press } from './press.ts'

/** Takes in a file that was dropped on the window, sent as it is. */
export function importRoute(door: Door) {
  door.put('/studio/import', async (c) => {
    const { body } = c.req.raw
    if (!body) throw badInput('Nothing came with it.')
    const { path = '', mtime } = c.req.query()
    const { temp, as } = await importStream(path, body, Number(mtime))
    try {
      const { data } = await press('studio.add', { files: [{ path: temp, as }] })
      const items = isRecord(data) && Array.isArray(data.items) ? data.items : []
      return c.json({ item: items[0] ?? null })
    } finally {
      await rm(temp, { force: true })
    }
  })
}
