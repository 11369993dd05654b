import { existsSync } from 'node:fs'
import {
  badInput,
  type FunctionContext,
  messageOf,
  present,
  type StepHandle,
  TessaryError,
} from '#packages/contracts'
import { cleanName } from '../records/clean-name.ts'
import { FOLLOWS, recordId } from '../records/places.ts'
import { changed, downloads } from '../state/downloads.ts'
import type { FollowEvery, FollowRecord } from '../types/follow.ts'
import type { Quality } from '../types/record.ts'
import { archive } from './archive.ts'
import { followOf } from './follow-at.ts'
import { listPage, mostOf } from './list-page.ts'
import { type FollowPage, pageOf, titleOf } from './page-of.ts'
import { Refused } from './refused.ts'
import { queueLook, schedule } from './schedule.ts'
import { EMPTY } from './words.ts'

const LONGEST_NAME = 80

export interface MakeFollowInput {
  link: string
  as: FollowRecord['as']
  quality?: Quality
  every: FollowEvery
  /** So many of the newest are saved now. */
  last?: number
}

/** The job is the look that saves the newest; it ends the call’s run. */
export async function makeFollow(
  input: MakeFollowInput,
  ctx: FunctionContext,
): Promise<{ rec: FollowRecord; already?: true; job?: string }> {
  const page = await pageOf(input.link, ctx.caller)
  const { link, where, site, siteName } = page
  const earlier = followOf(where.source)
  if (earlier) return { rec: earlier, already: true }

  const step = ctx.run.step(`Reading the page on ${siteName}`)
  const { items, title } = await readPage(page, step)
  if (ctx.run.stopped()) throw new TessaryError('Stopped before it began.', { status: 409 })
  // Another call may have followed it meanwhile.
  const other = followOf(where.source)
  if (other) return { rec: other, already: true }

  const { as, quality, every } = input
  const last = Math.min(items.length, Math.max(0, input.last ?? 0))
  const now = ctx.now()
  const rec: FollowRecord = present({
    id: recordId('f', now),
    name: folderName(title),
    title,
    link,
    source: where.source,
    site,
    siteName,
    as,
    quality: as === 'video' ? quality : undefined,
    every,
    since: now,
    last,
    made: now,
  })
  const passedOver = where.playlist ? items.slice(0, items.length - last) : items.slice(last)
  // Before the follow is there: else a look could save all that is to be passed over.
  archive(
    rec,
    passedOver.map(({ key }) => key),
  )
  downloads().follows.put(rec)
  schedule(rec)
  changed('follows', rec.id)
  return last > 0 ? { rec, job: queueLook(rec.id, ctx.run.id) } : { rec }
}

async function readPage(page: FollowPage, step: StepHandle) {
  const { where, siteName } = page
  const { items, first } = await listPage(where, siteName).catch((error: unknown) => {
    if (!(error instanceof Refused)) {
      step.failed('The page couldn’t be read', { detail: messageOf(error) })
      throw error
    }
    const { say, detail } = error
    step.failed(say.line, present({ detail }))
    throw new TessaryError(say.line, { fix: say.fix, detail, status: 502 })
  })
  if (items.length === 0) {
    step.failed('There’s nothing on it yet')
    throw badInput(`${EMPTY.line}.`, { fix: EMPTY.fix })
  }
  const title = titleOf(first, page)
  const count = `${items.length}${items.length >= mostOf(where) ? '+' : ''}`
  step.done(`Read “${title}” on ${siteName}: ${count} listed`)
  return { items, title }
}

/** A name that no follow’s folder has. */
function folderName(title: string) {
  const { follows, files } = downloads()
  const name = cleanName(title, LONGEST_NAME) || 'Follow'
  const isTaken = (folder: string) =>
    follows.count('name = ?', [folder]) > 0 || existsSync(files.path(`${FOLLOWS}/${folder}`))
  let free = name
  for (let count = 2; isTaken(free); count++) free = `${name} (${count})`
  return free
}
