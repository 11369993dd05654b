import { isRecord, took, usd } from '#packages/contracts'
import type { Step, WorkStage } from '../items.ts'
import type { Tile } from './tiles.ts'

/** What an app’s own picture of its work holds, as far as a card can draw it. */
export interface StageShown {
  tiles: Tile[]
  /** Of which the person picks one: each has the key of its button. */
  picks: (Tile & { line: string; failed: boolean })[]
  steps: Step[]
  /** Markdown. */
  words: string[]
  /** What a program printed. */
  lines: string[]
  facts: { label: string; value: string }[]
  /** It has a page that runs. */
  isLive: boolean
}

/**
 * Reads a stage by what its fields hold, whatever app it is of: those that come later are drawn
 * too. Each field may be missing or of another shape.
 */
export function readStage(stage: WorkStage | undefined): StageShown {
  const given: Fields = stage ?? {}
  const card = recordIn(given.card)
  const trial = recordIn(given.trial)
  const outputs = recordsIn(given.outputs)
  const said = recordsIn(given.said).map(({ text }) => text)
  return {
    tiles: [
      ...recordsIn(given.pages).map(tileOfPage),
      ...outputs.filter(({ kind }) => kind !== 'text').map(tileOfOutput),
      ...tilesOfCard(card),
    ],
    picks: recordsIn(given.options).map((option, at) => ({
      ...tileOfPage(option, at),
      key: wordsOf(option.key),
      line: wordsOf(option.line),
      failed: option.failed === true,
    })),
    steps: [...recordsIn(given.steps), ...recordsIn(card.stages)].map(stepOf),
    words: filled([
      given.said,
      ...said,
      given.answer,
      given.summary,
      ...outputs.map(({ text }) => text),
      trial.text,
    ]),
    lines: filled(listIn(given.lines)),
    facts: factsIn(given, card, trial),
    isLive: isRecord(given.live),
  }
}

function factsIn(given: Fields, card: Fields, trial: Fields): StageShown['facts'] {
  const price = recordIn(given.price)
  const tried = [...listIn(trial.kept), ...listIn(trial.told), trial.line]
  const facts: [string, unknown[]][] = [
    ['Asked for', [given.prompt]],
    ['Price', [price.line, price.why]],
    ['Shows', [card.title, card.says]],
    ['Starts', [recordIn(given.gate).line]],
    ['Uses', recordsIn(given.uses).map(({ title }) => title)],
    ['Needs', listIn(given.needs)],
    ['Checked', [given.check]],
    ['Tried', [...tried, typeof trial.cost === 'number' ? usd(trial.cost) : undefined]],
    ['Note', [given.note]],
  ]
  return facts.flatMap(([label, values]) => {
    const value = filled(values).join(' · ')
    return value ? { label, value } : []
  })
}

function tileOfPage(page: Fields, at: number): Tile {
  const { name, word, picture, progress, left } = page
  const size = recordIn(page.size)
  const rest = numberIn(left)
  return {
    key: `page-${at}`,
    name: wordsOf(name),
    kind: 'page',
    src: wordsOf(picture) || undefined,
    note: filled([word, rest && `${took(rest)} left`]).join(' · ') || undefined,
    part: numberIn(progress),
    w: numberIn(size.w),
    h: numberIn(size.h),
  }
}

function tileOfOutput(output: Fields, at: number): Tile {
  const { kind, ready, src, full, left, w, h } = output
  const rest = ready ? undefined : numberIn(left)
  return {
    key: `output-${at}`,
    name: '',
    kind: kind === 'image' ? 'picture' : wordsOf(kind),
    src: wordsOf(src) || undefined,
    full: wordsOf(full) || undefined,
    note: rest ? `${took(rest)} left` : undefined,
    part: ready ? undefined : numberIn(output.progress),
    w: numberIn(w),
    h: numberIn(h),
  }
}

function tilesOfCard({ still, name }: Fields): Tile[] {
  const src = wordsOf(still)
  return src ? [{ key: 'still', name: wordsOf(name), kind: 'picture', src }] : []
}

const STEP_STATES: Record<string, Step['state']> = {
  working: 'doing',
  doing: 'doing',
  waiting: 'waiting',
  failed: 'failed',
  stopped: 'failed',
}

function stepOf({ text, label, now, pct, state, secs, logo }: Fields): Step {
  const part = numberIn(pct)
  return {
    text: wordsOf(text) || wordsOf(label),
    state: STEP_STATES[wordsOf(state)] ?? 'done',
    detail: filled([now, part !== undefined && `${part} %`]).join(' ') || undefined,
    secs: numberIn(secs),
    logo: wordsOf(logo) || undefined,
  }
}

type Fields = Record<string, unknown>

const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const recordIn = (value: unknown): Fields => (isRecord(value) ? value : {})
const recordsIn = (value: unknown): Fields[] => listIn(value).filter(isRecord)
const wordsOf = (value: unknown): string => (typeof value === 'string' ? value : '')
const numberIn = (value: unknown) => (typeof value === 'number' ? value : undefined)
const filled = (values: readonly unknown[]): string[] => values.map(wordsOf).filter(Boolean)
