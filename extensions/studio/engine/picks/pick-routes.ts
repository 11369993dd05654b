import { badInput, count, isRecord } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { videoOf } from '../library/item-of.ts'
import { press } from '../routes/press.ts'
import { numberIn, textsIn } from '../routes/request-values.ts'
import { fromFile } from '../tools/from-file.ts'
import type { LibraryItem } from '../types/item.ts'
import { STORYBOARD } from '../types/numbers.ts'
import type { WeighedItem } from '../types/view.ts'
import { feedNext } from './feed.ts'
import { storyboardPicks } from './storyboard.ts'

/** Storyboards and the feed. */
export function pickRoutes(door: Door) {
  door.get('/studio/items/:id/storyboard', async (c) => {
    const video = videoOf(c.req.param('id'))
    return c.json(await fromFile(video, () => storyboardPicks(video, numberIn(c, 'count'))))
  })

  door.post('/studio/items/:id/storyboard', async (c) => {
    const video = videoOf(c.req.param('id'))
    const { times, save_as } = await bodyOf(c)
    return c.json(await saveStills(video, momentsIn(times, video), save_as === 'stash'))
  })

  door.post('/studio/feed/next', async (c) => {
    const { n, pool, seen, pos, neg } = await bodyOf(c)
    const ids = await feedNext({
      n: typeof n === 'number' ? n : undefined,
      pool: textsIn(pool),
      seen: textsIn(seen),
      pos: weighedIn(pos),
      neg: weighedIn(neg),
    })
    return c.json({ ids })
  })
}

/** Each as a picture of its own; those before one that fails are still made. */
async function saveStills({ id }: LibraryItem, times: number[], toStash: boolean) {
  const jobs: string[] = []
  for (const t of times) {
    const save_as = toStash ? 'stash' : 'new'
    const { job } = await press('studio.tool', { tool: 'still', item: id, options: { t }, save_as })
    if (job) jobs.push(job)
  }
  return { summary: `Saving ${count(times.length, 'frame')}`, jobs }
}

/** Seconds, each once and in order. */
function momentsIn(times: unknown, { seconds = 0 }: LibraryItem): number[] {
  const moments = (Array.isArray(times) ? times : [])
    .filter((time) => Number.isFinite(time))
    .map((time: number) => Math.min(seconds, Math.max(0, time)))
  const [...each] = new Set(moments)
  if (each.length === 0) throw badInput('Pick the frames first.')
  if (each.length > STORYBOARD.most) throw badInput(`Pick at most ${STORYBOARD.most} frames.`)
  return each.sort((one, other) => one - other)
}

function weighedIn(value: unknown): WeighedItem[] {
  return (Array.isArray(value) ? value : []).filter(
    (entry) => isRecord(entry) && typeof entry.id === 'string' && Number.isFinite(entry.w),
  )
}
