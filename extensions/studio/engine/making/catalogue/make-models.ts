import { useOf } from '../models/entry-facts.ts'
import { logoOf } from '../models/logo-of.ts'
import { offered } from '../models/offered.ts'
import { taskFor } from '../models/task-for.ts'
import { kindOfOutput } from '../rules/kind-words.ts'
import { partsOf } from '../rules/parts.ts'
import type { MakeModelRow } from '../types/catalogue.ts'
import type { MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import { cantSay } from './cant-say.ts'
import { makePrice } from './make-price.ts'

/** What each model can make, for the home of Make. */
export function makeModels(): MakeModelRow[] {
  return offered().flatMap((entry) => modelRow(entry) ?? [])
}

function modelRow(entry: ModelEntry): MakeModelRow | undefined {
  const { id, name } = entry
  const kind = kindOfOutput(entry.makes)
  const parts: MakingPart[] = []
  const does: MakeModelRow['does'] = {}
  const cant: MakeModelRow['cant'] = {}
  for (const part of partsOf(kind)) {
    if (part.hidden) continue
    const task = taskFor(part, entry)
    if (task) {
      parts.push(part)
      does[part.id] = useOf(entry, task)?.role ?? ''
    } else {
      cant[part.id] = cantSay(part, entry)
    }
  }

  const [first] = parts
  if (!first) return undefined
  return {
    id,
    name,
    logo: logoOf(entry),
    kind,
    price: makePrice(entry, first),
    parts: parts.map((part) => part.id),
    does,
    cant,
    ...videoFacts(entry),
  }
}

function videoFacts({ video }: ModelEntry): Partial<MakeModelRow> {
  if (!video) return {}
  const { tool, continuation, durations, resolutions, sound } = video
  return {
    // A tool takes the length of its clip, unless it makes it longer.
    ...((!tool || continuation) && { lengths: durations }),
    qualities: resolutions,
    sound: sound !== 'never',
  }
}
