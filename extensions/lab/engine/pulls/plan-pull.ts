import { badInput, count } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { diskFree } from '../bench/disk-free.ts'
import { bytesWords, joined, minutesWords } from '../runs/words.ts'
import { lab } from '../state/lab.ts'
import type { Box } from '../types/asks.ts'
import type { GoingPull, PullPlan, PullSource, PullWant } from '../types/pulls.ts'
import { goingPull } from './going-pulls.ts'
import { HUB_SITE } from './hub.ts'
import { askHub, planHub } from './hub-plan.ts'
import { planOllama } from './ollama-plan.ts'
import { onShelf } from './shelf-place.ts'

/** Bytes a second of a fast line: 400 Mbit/s. */
const PACE = 50_000_000

const SOURCES: Record<PullSource, string> = { huggingface: 'Hugging Face', ollama: 'Ollama' }

type Pulled = Pick<PullPlan, 'kind' | 'from' | 'id'>

/** What it would take to pull a model or dataset for an experiment. Throws for what can’t be planned. */
export async function planPull(want: PullWant, experiment: string): Promise<PullPlan> {
  const kind = want.dataset?.trim() ? 'dataset' : 'model'
  const id = (want.dataset?.trim() || want.model?.trim()) ?? ''
  if (!id) throw badInput('Name the model or the dataset to pull.')
  const from = sourceOf(want.from, kind, id)

  const pulling = await planAtWork({ kind, from, id }, experiment)
  if (pulling) return pulling
  if (from === 'ollama') {
    const plan = await planOllama(id)
    const standing = onShelf({ kind, from, id })
    if (!standing) return plan
    const { name } = standing
    return { ...plan, shelf: name, already: { ...standing, ...plan.already, name } }
  }
  const standing = await planOnShelf({ kind, from, id })
  if (standing) return standing
  const repository = await askHub(kind, id)
  // "qwen/qwen3-8b" is "Qwen/Qwen3-8B" there, and here.
  const own: Pulled = { kind, from, id: repository.id }
  return (
    (await planAtWork(own, experiment)) ??
    (await planOnShelf(own)) ??
    (await planHub(kind, repository))
  )
}

function sourceOf(from: string | undefined, kind: PullPlan['kind'], id: string): PullSource {
  const isOllama = kind === 'model' && id.includes(':') && !id.includes('/')
  const source = from?.trim() || (isOllama ? 'ollama' : 'huggingface')
  if (source !== 'huggingface' && source !== 'ollama') {
    throw badInput(`Pulls come from huggingface or ollama; not “${source}”.`)
  }
  if (source === 'ollama' && kind === 'dataset') {
    throw badInput('Ollama holds models, not datasets.')
  }
  return source
}

async function planAtWork(pulled: Pulled, experiment: string): Promise<PullPlan | undefined> {
  const pull = goingPull(pulled)
  if (!pull) return undefined
  const { plan, n } = pull
  const pulling = { experiment: pull.experiment, n, line: pullingLine(pull, experiment) }
  return { ...plan, free: await diskFree(lab().root), fits: true, pulling }
}

async function planOnShelf(pulled: Pulled): Promise<PullPlan | undefined> {
  const already = onShelf(pulled)
  if (!already) return undefined
  return {
    ...pulled,
    shelf: already.name,
    files: [],
    bytes: 0,
    gated: false,
    needsAccount: false,
    how: '',
    free: await diskFree(lab().root),
    fits: true,
    already,
  }
}

/** Why it can’t be pulled, or needn’t; undefined when it may begin. */
export function planStops(plan: PullPlan): string | undefined {
  const { id, pulling, already, bytes, free } = plan
  if (pulling) return pulling.line
  if (already) return already.line
  if (plan.needsAccount) {
    return `${id} is gated: it needs your Hugging Face account. Connect Hugging Face in Settings › Accounts and accept its licence on ${HUB_SITE}, then pull again.`
  }
  if (!plan.fits) {
    const needs = `it needs ${bytesWords(bytes)} · ${bytesWords(free)} free`
    return `${id} doesn’t fit: ${needs} on this ${platformWords().computer}.`
  }
  if (plan.from === 'huggingface' && plan.files.length === 0) {
    return `${id} has no files to pull on Hugging Face.`
  }
  return undefined
}

/** A pull at work in words, as an experiment sees it. */
export function pullingLine(pull: GoingPull, experiment?: string): string {
  const { id, bytes } = pull.plan
  const isOther = experiment !== undefined && experiment !== pull.experiment
  const size =
    pull.done > 0 ? `${bytesWords(pull.done)} of ${bytesWords(bytes)} so far` : bytesWords(bytes)
  const run = `run ${pull.n}${isOther ? ` of experiment ${pull.experiment}` : ''}`
  const lands = `it lands ${takesWords(bytes - pull.done)} on a fast line`
  const whose = isOther ? 'That experiment’s' : 'Your'
  return `Pulling ${id} (${size}) as ${run}; ${lands}. ${whose} next turn is told when it is on the shelf. Don’t ask for it again.`
}

/** What the person presses before a byte comes down. */
export function pullBox(plan: PullPlan): Box {
  const { id, bytes, files, from, shelf } = plan
  const { computer } = platformWords()
  const isOllama = from === 'ollama'
  const size = bytesWords(bytes)
  const takes = takesWords(bytes)
  const here = files.filter((file) => file.here)
  const hereBytes = here.reduce((sum, file) => sum + file.size, 0)
  const onto = isOllama
    ? `Ollama on this ${computer} (the shelf’s card points there)`
    : plan.kind === 'model'
      ? `the model shelf, models/${shelf}`
      : `the data shelf, data/${shelf}`
  const site = isOllama ? 'Ollama’s library, through Ollama' : HUB_SITE
  return {
    title: `Pull ${id}`,
    headline: `Pulls ${id} (${size}) from ${SOURCES[from]} ${takes}`,
    pulls: joined(
      id,
      `${size} in ${count(files.length - here.length, 'file')}${here.length > 0 ? ` (${bytesWords(hereBytes)} already here)` : ''}`,
      plan.licence ? `licence ${plan.licence}` : 'no licence named',
      plan.gated ? 'gated' : '',
      `onto ${onto}`,
    ),
    runs: `A download by the engine, ${takes} on a fast line; Stop any time, what is down stays.`,
    costs: 'Nothing: your disk and your line.',
    sends: needsKey(plan)
      ? `Your Hugging Face account’s key, to ${HUB_SITE}, for this pull only.`
      : `Nothing of yours: a download from ${site}.`,
    writes: `${size} on ${isOllama ? `this ${computer}, in Ollama` : 'the shelf'} · ${bytesWords(plan.free)} free`,
    estimate: { minutes: Math.round(minutesOf(bytes) * 100) / 100, bytes, dollars: 0 },
    offers: ['Pull', 'Not now'],
  }
}

/** Whether the key of the person’s account goes with it. */
export function needsKey({ gated, private: isPrivate }: PullPlan): boolean {
  return gated || isPrivate === true
}

export function sourceWords({ from }: Pick<PullPlan, 'from'>): string {
  return SOURCES[from]
}

function minutesOf(bytes: number) {
  return Math.max(0, bytes) / PACE / 60
}

function takesWords(bytes: number) {
  const minutes = minutesOf(bytes)
  return minutes < 1 ? 'in under a minute' : `in about ${minutesWords(minutes)}`
}
