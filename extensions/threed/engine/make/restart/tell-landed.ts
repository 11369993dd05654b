import { runHandle } from '#packages/functions'
import { threed } from '../../models/threed.ts'
import { lookLanding } from '../look-landing.ts'
import { tellMade } from '../tell-made.ts'

/** Models whose version was kept right before the engine ended, and nobody heard of it. */
export function tellLanded() {
  const { e, rows } = threed()
  const cutOff = new Set(
    e.runs.interruptedAtStart().filter((run) => e.runs.get(run)?.state === 'interrupted'),
  )
  if (cutOff.size === 0) return
  for (const model of rows.all('state = ?', ['ready'])) {
    const { making, versions } = model
    if (!making?.ended || making.line || !cutOff.has(making.run)) continue
    const version = versions.find(({ n }) => n === making.v)
    if (!version) continue
    const { summaryOf } = making.change === 'look' ? lookLanding(making) : {}
    e.runs.reopen(making.run)
    const ctx = { run: runHandle(making.run, e) }
    tellMade(ctx, { model, version, task: making.task, summaryOf })
  }
}
