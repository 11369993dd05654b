import { usd } from '#packages/contracts'
import type { ChangedModel } from '../models/keep-version.ts'
import { thingOf } from '../models/thing-of.ts'
import { threed } from '../models/threed.ts'
import type { Landing, MakeContext } from '../types/make.ts'

interface MadeVersion extends ChangedModel {
  task: string
  summaryOf?: Landing['summaryOf']
}

/** Says that a model was made: to other apps as a thing, on its task, and as the end of its run. */
export function tellMade(
  { run }: MakeContext,
  { model, version, task, summaryOf = madeLine }: MadeVersion,
) {
  const { e } = threed()
  const { secs = 1, cost } = version
  const thing = e.things.ref(e.things.add(thingOf(model)))
  run.made(thing)
  e.tasks.update(task, {
    state: 'done',
    summary: summaryOf(model.name, secs, cost),
    cost,
    made: [thing],
    open: `#/threed/${model.id}`,
    interrupted: undefined,
  })
  e.runs.end(run.id, 'worked')
}

function madeLine(name: string, secs: number, spent: number) {
  const price = spent > 0 ? ` for ${usd(spent)}` : ' on this Mac, free'
  return `Made “${name}” in ${secs} s${price}`
}
