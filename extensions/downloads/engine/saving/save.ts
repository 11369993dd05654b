import {
  badInput,
  type FunctionContext,
  messageOf,
  present,
  type StepHandle,
  TessaryError,
} from '#packages/contracts'
import { ToolMissing } from '../program/errors.ts'
import { infoOf } from '../reading/info.ts'
import { isXPerson, linkOf } from '../reading/link.ts'
import { problemOf } from '../reading/problems.ts'
import { siteOfLink } from '../reading/site.ts'
import { SAY, X_PERSON } from '../reading/words.ts'
import { savedFile, savesOf } from '../records/find.ts'
import { changed, downloads } from '../state/downloads.ts'
import type { SaveAnswer, SaveInput } from '../types/calls.ts'
import type { InfoRead } from '../types/info.ts'
import type { DownloadRecord } from '../types/record.ts'
import { askForMany } from './ask-for-many.ts'
import { queueDownload } from './manage.ts'
import { recordFor } from './record-for.ts'

/** Reads the link, writes its record and queues the job that downloads it. */
export async function save(input: SaveInput, ctx: FunctionContext): Promise<SaveAnswer> {
  // A look has seen to it that an entry leads nowhere but where its page may. Many podcasts’ links hold a key.
  const isLook = input.follow !== undefined && ctx.caller.app === 'downloads'
  const link = await linkOf(input.link, isLook ? undefined : ctx.caller)
  if (isXPerson(link)) throw badInput(X_PERSON.line, { fix: X_PERSON.fix })

  const step = ctx.run.step('Reading the link')
  const read = await readFor(link, step)
  const answer = recordFor(link, read, input)
  if ('refusal' in answer) {
    step.failed(answer.refusal)
    throw answer.error
  }
  const { record } = answer
  const { title, siteName } = record
  step.done(`Read “${title}” from ${siteName}`)

  const same = () => (input.again ? [] : savesOf(record.key).filter(isSame(record)))
  const earlier = same().find(isThere)
  if (earlier) return { row: earlier, already: true }
  if (record.playlist) await askForMany(record, ctx)
  // Its run is over, and with it what would stop the download.
  if (ctx.run.stopped()) throw new TessaryError('Stopped before it began.', { status: 409 })

  // Of two presses at once the second has nothing to begin.
  const current = same().find(({ state }) => state === 'downloading')
  if (current) return { row: current }

  const { rows, follows } = downloads()
  const follow = input.follow === undefined ? undefined : follows.get(input.follow)
  const job = queueDownload(record.id, ctx.run.id)
  const from = follow ? { follow: follow.id, title: follow.title } : undefined
  const row = rows.put(present({ ...record, run: ctx.run.id, job, from }))
  changed('downloads', row.id)
  return { row, job }
}

async function readFor(link: string, step: StepHandle): Promise<InfoRead> {
  try {
    return await infoOf(link)
  } catch (error) {
    if (error instanceof ToolMissing) {
      step.failed(error.line)
      throw new TessaryError(error.line, { fix: error.fix, status: 502 })
    }
    const detail = messageOf(error)
    const { line, fix } = SAY[problemOf(detail)](siteOfLink(link).siteName)
    step.failed(line, { detail })
    throw new TessaryError(line, { fix, detail, status: 502 })
  }
}

/** Whether another download is of the same, as far as its key doesn’t tell. */
function isSame({ choice, kind, language }: DownloadRecord) {
  return (other: DownloadRecord) =>
    other.choice === choice && (kind !== 'subtitles' || other.language === language)
}

/** Whether an earlier download saved something, and still has it. */
function isThere(earlier: DownloadRecord) {
  return earlier.kind === 'subtitles' ? earlier.state === 'done' : savedFile(earlier) !== undefined
}
