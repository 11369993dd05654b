import type { InputProblem, MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { Accept, ModelEntry } from '../types/model.ts'
import type { OutputKind } from '../types/records.ts'
import { modeProblem, reachableModes } from './modes.ts'
import { FRAME_ROLES, nounOf, slotCounts, slotOf } from './slots.ts'

type MediaKind = Exclude<OutputKind, 'text'>

/** An attachment with its place among all of them. */
interface Placed extends MediaItem {
  index: number
}

const KINDS: readonly MediaKind[] = ['image', 'video', 'audio']

const SENSES: Readonly<Record<MediaKind, string>> = {
  image: 'look at photos',
  video: 'watch videos',
  audio: 'listen to sound',
}

/** Lengths are measured a little differently everywhere. */
const SLACK = 0.05

/** What is wrong with a set of attachments, in the order in which it was noticed. */
export function checkInputs(
  { name, accepts, makes }: Pick<ModelEntry, 'name' | 'accepts' | 'makes'>,
  items: readonly MediaItem[],
  modes: readonly VideoMode[] = [],
  task?: TaskId,
): InputProblem[] {
  const placed = items.map((item, index) => ({ ...item, index }))
  const problems = KINDS.flatMap((kind) => {
    const own = placed.filter((item) => item.kind === kind)
    const accept = accepts.find((one) => one.kind === kind)
    if (accept) return kindProblems(name, accept, kind, own)
    const message =
      makes === 'text' ? `${name} can't ${SENSES[kind]}` : `${name} doesn't take ${nounOf(kind, 2)}`
    return own.map(({ index }) => ({ index, message }))
  })
  problems.push(...roleProblems(placed))

  if (makes !== 'video') return problems
  if (modes.length === 0 || !task) return [...problems, ...mixedFrames(placed)]
  return problems.length > 0 ? problems : togetherProblem(name, modes, task, placed)
}

function kindProblems(
  name: string,
  { min, max, limits }: Accept,
  kind: MediaKind,
  own: readonly Placed[],
): InputProblem[] {
  const { minSeconds = 0, maxSeconds = Infinity, totalSeconds, trimTo } = limits
  const most = `${name} takes at most ${max === 1 ? 'one' : max} ${nounOf(kind, max)}${
    totalSeconds ? `, ${totalSeconds} s in total` : ''
  }`
  const problems: InputProblem[] = own.slice(max).map(({ index }) => ({ index, message: most }))
  if (own.length < min) {
    problems.push({ message: `${name} needs ${min === 1 ? 'a' : min} ${nounOf(kind, min)}` })
  }
  if (kind === 'image') return problems

  const noun = kind === 'video' ? 'clips' : 'sounds'
  const counted = own.slice(0, max)
  for (const { index, seconds } of counted) {
    if (seconds === undefined) continue
    const length = secondsText(seconds)
    if (seconds < minSeconds - SLACK) {
      const message = `${name} needs ${noun} of at least ${minSeconds} s; this one is ${length}`
      problems.push({ index, message })
    } else if (trimTo === undefined && seconds > maxSeconds + SLACK) {
      const message = `${name} takes ${noun} up to ${maxSeconds} s; this one is ${length}. Trim it first.`
      problems.push({ index, message })
    }
  }

  if (totalSeconds === undefined || own.length < 2) return problems
  const sent = ({ seconds = 0 }: MediaItem) => Math.min(seconds, trimTo ?? Infinity)
  const total = own.reduce((sum, item) => sum + sent(item), 0)
  let sum = 0
  for (const item of counted) {
    sum += sent(item)
    if (sum <= totalSeconds + SLACK) continue
    problems.push({ index: item.index, message: `${most} (these are ${secondsText(total)})` })
  }
  return problems
}

/** A video has one first frame, one last frame and one source. */
function roleProblems(items: readonly Placed[]): InputProblem[] {
  const problems: InputProblem[] = []
  for (const { role, index } of items) {
    const first = items.find((item) => item.role === role)
    if (!role || role === 'reference' || first?.index === index) continue
    const message =
      role === 'source' ? 'Only one clip can be the source' : `Only one ${role.replace('_', ' ')}`
    problems.push({ index, message })
  }
  const last = items.find(({ role }) => role === 'last_frame')
  if (last && !items.some(({ role }) => role === 'first_frame')) {
    problems.push({ index: last.index, message: 'A last frame needs a first frame too' })
  }
  return problems
}

function mixedFrames(items: readonly Placed[]): InputProblem[] {
  const frame = items.find(({ role }) => role && FRAME_ROLES.includes(role))
  if (!frame || !items.some(({ role }) => role === 'reference' || role === 'source')) return []
  const message =
    "First/last frames can't be mixed with references or clips in one run (frames win and the rest is ignored): make this photo a reference"
  return [{ index: frame.index, message }]
}

/** Why no mode takes them; with the one attachment that is too many. */
function togetherProblem(
  name: string,
  modes: readonly VideoMode[],
  task: TaskId,
  items: readonly Placed[],
): InputProblem[] {
  const counts = slotCounts(items)
  const message = modeProblem(name, modes, task, counts)
  if (!message) return []
  if (reachableModes(modes, task, counts).length > 0) return [{ message }]
  const tooMany = items.findLast(({ kind, role }) => {
    const slot = slotOf(kind, role)
    const without = slot && { ...counts, [slot]: counts[slot] - 1 }
    return without && reachableModes(modes, task, without).length > 0
  })
  return [{ message, ...(tooMany && { index: tooMany.index }) }]
}

function secondsText(seconds: number): string {
  return `${Math.round(seconds * 10) / 10} s`
}
