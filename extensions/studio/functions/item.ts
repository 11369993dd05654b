import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { lineOf } from '../engine/library/item-line.ts'
import { itemOf } from '../engine/library/item-of.ts'
import { library } from '../engine/library/library.ts'
import { nameOf } from '../engine/library/name-of.ts'
import { thingOf } from '../engine/library/thing-of.ts'
import { hooks } from '../engine/state/hooks.ts'
import { absOf } from '../engine/state/paths.ts'
import { studio } from '../engine/state/studio.ts'
import type { LibraryItem } from '../engine/types/item.ts'
import { sourceOf } from '../engine/views/item-view.ts'
import { membersOf } from '../engine/views/open-groups.ts'

const FACTS = z.object({
  item: z.string(),
  kind: z.enum(['image', 'video', 'sound', 'dataset']),
  title: z.string().optional(),
  name: z.string(),
  file: z.string().describe('the full path'),
  width: z.number().nullable(),
  height: z.number().nullable(),
  seconds: z.number().nullable(),
  bytes: z.number(),
  source: z.enum(['original', 'clip', 'montage', 'made', 'downloaded']),
  from: z.string().nullable(),
  state: z.enum(['in the Library', 'trash', 'stash', 'missing']),
  heart: z.boolean(),
  cutFrom: z
    .object({
      item: z.string(),
      name: z.string(),
      part: z.object({ start: z.number(), end: z.number() }).nullable(),
    })
    .optional(),
  clips: z.array(z.string()).optional(),
  hardCuts: z.number().optional(),
  duplicates: z.array(z.string()).optional(),
  madeWith: z
    .object({
      model: z.string(),
      prompt: z.string(),
      cost: z.number().nullable(),
      project: z.string(),
      request: z.string(),
    })
    .optional(),
})

export const fn = defineFunction({
  name: 'studio.item',
  tier: 'read',
  says: 'Read one item of the Library: what it is, where its file lies, and what it was cut or made from',
  input: z.object({ item: z.string().min(1).describe('its id') }),
  output: FACTS,
  effect: ['reads'],
  story: {
    doing: () => 'Looking at an item in the Library',
    done: (_, { summary }) => summary ?? 'Looked at an item in the Library',
  },
  run({ item: reference }) {
    const item = itemOf(reference)
    return { summary: lineOf(item), open: thingOf(item).open, data: itemFacts(item) }
  },
})

function itemFacts(item: LibraryItem): z.output<typeof FACTS> {
  const { id, kind, title, path, width, height, seconds, bytes, from, state, heart } = item
  const clips = library()
    .madeFrom(id)
    .filter((clip) => !clip.state)
  return present({
    item: id,
    kind,
    title,
    name: nameOf(item),
    file: absOf(path),
    width: width ?? null,
    height: height ?? null,
    seconds: seconds ?? null,
    bytes: bytes ?? 0,
    source: sourceOf(item),
    from: from?.label ?? null,
    state: state ?? 'in the Library',
    heart: heart ?? false,
    cutFrom: cutFrom(item),
    clips: clips.length > 0 ? clips.map((clip) => clip.id) : undefined,
    hardCuts: item.split === 'pending' ? (item.cuts ?? 0) : undefined,
    duplicates: duplicatesOf(id),
    madeWith: madeWith(item),
  })
}

function cutFrom({ parent, clip }: LibraryItem) {
  const source = parent === undefined ? undefined : library().get(parent)
  return source && { item: source.id, name: nameOf(source), part: clip ?? null }
}

/** The others that the Library has of it; undefined when nobody needs to decide on them. */
function duplicatesOf(id: string) {
  // Its key holds a group’s members, joined by commas.
  const isMember = "status = 'open' and instr(',' || key || ',', ',' || ? || ',') > 0"
  const [group] = studio().dups.find(isMember, [id], 'rowid', 1)
  const ids = group ? membersOf(group).map((member) => member.id) : []
  return ids.length > 1 && ids.includes(id) ? ids.filter((member) => member !== id) : undefined
}

function madeWith({ made }: LibraryItem) {
  if (!made) return undefined
  // The request may be deleted by now.
  const { model, prompt, cost } = hooks.getRequest(made.request) ?? { ...made, cost: null }
  return { model, prompt, cost, project: made.project, request: made.request }
}
