import { upperFirst } from '#packages/contracts'
import { Ids } from '#packages/store'
import type { PreparedInput } from '../../../types/input.ts'
import type { MakingRunContext, ProviderOutput } from '../../types/run.ts'
import { chanceOf } from './chance.ts'
import { takeTime } from './take-time.ts'

const WORDS = [
  'golden light',
  'soft shadows',
  'a quiet street',
  'warm colours',
  'a close-up',
  'wide open sky',
  'movement',
  'a calm mood',
]

/** What media cost a model that reads them: photos each, the others by the second. */
const IMAGE_TOKENS = 1100
const SECOND_TOKENS = { video: 300, audio: 32 }

export async function mockTexts(ctx: MakingRunContext): Promise<ProviderOutput[]> {
  await takeTime(ctx, 600 + 800 * Ids.chance())
  return mockWords(ctx).map((text) => ({ kind: 'text', text }))
}

export function mockTokens({ run, inputs }: MakingRunContext, outputs: ProviderOutput[]): number {
  const letters = outputs.reduce((sum, { text = '' }) => sum + text.length, run.prompt.length)
  return inputs.reduce((sum, { kind, duration }) => {
    if (kind === 'image') return sum + IMAGE_TOKENS
    return kind === 'text' ? sum : sum + SECOND_TOKENS[kind] * (duration ?? 0)
  }, letters / 4)
}

function mockWords({ run, task, inputs }: MakingRunContext): string[] {
  const chance = chanceOf(`${run.id}:${run.prompt}`)
  const pick = () => WORDS[Math.floor(chance() * WORDS.length)] as string
  const ask = run.prompt.trim()
  const of = (...kinds: PreparedInput['kind'][]) =>
    inputs.filter(({ kind }) => kinds.includes(kind))

  switch (task.id) {
    case 'caption': {
      const photos = of('image')
      return (photos.length > 0 ? photos : [undefined]).map((photo) => caption(pick, ask, photo))
    }
    case 'vdesc': {
      const clips = of('video').map(
        (clip) =>
          `${clip.label} (${wholeSeconds(clip)} s): it opens on ${pick()}, moves to ${pick()}, and ends with ${pick()}.`,
      )
      return [clips.join('\n\n') || 'No video was attached.']
    }
    case 'transcript':
      return [of('audio', 'video').map(transcript).join('\n\n')]
    default:
      return [answer(pick, ask, inputs)]
  }
}

function caption(pick: () => string, ask: string, photo: PreparedInput | undefined): string {
  const scene = `${upperFirst(pick())} and ${pick()}`
  const place = photo ? ` in ${photo.label}` : ''
  const tag = () => `#${pick().replace(/\W+/g, '')}`
  return `${scene}${place}${ask && `, ${ask}`}.\n\n${tag()} ${tag()} #photo`
}

function transcript(input: PreparedInput): string {
  const end = String(Math.min(59, wholeSeconds(input))).padStart(2, '0')
  return [
    input.label,
    '[00:00] (no clear speech — this is a simulated transcript)',
    `[00:${end}] (end)`,
  ].join('\n')
}

function answer(pick: () => string, ask: string, inputs: PreparedInput[]): string {
  const labels = inputs.map(({ label }) => label).join(', ')
  const look = labels && ` Looking at ${labels}: I see ${pick()} and ${pick()}.`
  return `You asked: “${ask || '(nothing)'}”.${look} (Simulated answer — AI_MOCK is on, so nothing was sent.)`
}

function wholeSeconds({ duration }: PreparedInput): number {
  return Math.round(duration ?? 0)
}
