import { isRecord } from '#packages/contracts'
import { changed } from '../device/told.ts'
import { ownFile, removeFile } from '../own-file.ts'
import type { FeatureState } from '../types/feature-state.ts'

/*
 * What other people asked this person, and was answered on one of their computers: it goes along
 * with their friends, so that no other computer goes on asking.
 */

const FILE = 'answered.json'

/** Who asks again later asks anew: only the last answers matter. */
const MOST = 100

/** Two computers’ clocks may differ by so much. */
const SKEW_MS = 60_000

export interface Answered {
  /** As `groupAsk`, `friendAsk` and `knockAsk` name it. */
  what: string
  yes: boolean
  at: number
}

type Who = { handle: string; root: string }

export const groupAsk = (id: string) => `group ${id}`
export const friendAsk = ({ handle, root }: Who) => `friend ${handle} ${root}`
export const knockAsk = ({ handle, root }: Who) => `knock ${handle} ${root}`

/** The latest one last. */
export function answersGiven(n: FeatureState): readonly Answered[] {
  return answeredFile(n).read() ?? []
}

export function noteAnswered(n: FeatureState, what: string, yes: boolean) {
  keep(n, [{ what, yes, at: n.sw.now() }])
  changed(n)
}

/** Keeps the answers of another computer; gives those that weren’t known here. */
export function keepAnswered(n: FeatureState, value: unknown): Answered[] {
  const answers = Array.isArray(value) ? value.filter(isAnswered) : []
  const latest = new Map(answersGiven(n).map(({ what, at }) => [what, at]))
  const news = answers.filter(({ what, at }) => at > (latest.get(what) ?? 0))
  if (news.length > 0) keep(n, news)
  return news
}

/** Whether an answer is to what was asked then, and not to something before it. */
export function isAnswerTo({ at }: Answered, asked: number): boolean {
  return asked <= at + SKEW_MS
}

export function forgetAnswered(n: FeatureState) {
  removeFile(n, FILE)
}

function keep(n: FeatureState, news: readonly Answered[]) {
  const others = answersGiven(n).filter(({ what }) => !news.some((answer) => answer.what === what))
  const all = [...others, ...news].sort((a, b) => a.at - b.at)
  answeredFile(n).write(all.slice(-MOST))
}

function answeredFile(n: FeatureState) {
  return ownFile<readonly Answered[]>(n, FILE, (json) =>
    Array.isArray(json) ? json.filter(isAnswered) : undefined,
  )
}

function isAnswered(value: unknown): value is Answered {
  if (!isRecord(value)) return false
  const { what, yes, at } = value
  return typeof what === 'string' && typeof yes === 'boolean' && Number.isSafeInteger(at)
}
