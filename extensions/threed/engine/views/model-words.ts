import { usd } from '#packages/contracts'
import { TIER_NAME } from '../makers/words.ts'
import { LEVEL_NAME, trianglesWords, wayWords } from '../models/words.ts'
import type { ModelVersion, ThreedModel, VersionFrom } from '../types/model.ts'
import { firstMake, versionInUse } from './first-make.ts'

const MADE_FROM: Record<VersionFrom, string> = {
  words: 'From words',
  photo: 'From a photo',
  pulled: 'Pulled out of a photo',
  mac: 'From many photos · on this Mac',
}

/** How the model in use was made; while one is made, how that is. */
export function wayNow(model: ThreedModel): string {
  const { state, making, from } = model
  const way = state === 'making' ? making?.way : versionInUse(model)?.way
  return way ?? from.way ?? wayWords(from)
}

/** What a model is, in one line. */
export function modelLine(model: ThreedModel): string {
  if (model.state === 'making') return `${wayNow(model)} · being made`
  const version = versionInUse(model)
  if (!version) return model.line ?? (model.state === 'stopped' ? 'Stopped' : 'Not made')
  const free = version.from === 'mac' ? 'free' : undefined
  return inOneLine([
    wayNow(model),
    firstMake(model)?.by,
    changeWords(version),
    version.triangles && trianglesWords(version.triangles),
    model.cost ? usd(model.cost) : free,
  ])
}

export function versionLine({ line, way, from }: ModelVersion): string {
  return line ?? way ?? MADE_FROM[from] ?? MADE_FROM.photo
}

/** The tier or level that it was made at, by name; while it is made, that of its make. */
export function pickName(model: ThreedModel): string | undefined {
  const { state, making } = model
  const first = state === 'making' ? undefined : firstMake(model)
  const { level = levelOf(model, first), tier } = first ?? making ?? {}
  if (level) return LEVEL_NAME[level]
  return tier && TIER_NAME[tier]
}

function levelOf({ from }: ThreedModel, first?: ModelVersion) {
  return from.kind === 'mac' && (!first || first.from === 'mac') ? from.level : undefined
}

/** Those that say something, with " · " between them. */
export function inOneLine(words: (string | number | undefined)[]): string {
  return words.filter(Boolean).join(' · ')
}

function changeWords({ change, of }: ModelVersion) {
  if (change === 'look') return 'a new look'
  if (change === 'hand') return 'changed by hand'
  return change === 'back' ? `back to v${of}` : change
}
