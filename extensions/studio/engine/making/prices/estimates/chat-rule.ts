import { CAPTION_IN_WORDS, CAPTION_SCHEMA, promptText } from '../../rules/instructions.ts'
import type { ChatPricing, RunFacts } from '../../types/prices.ts'
import { fitImage, fitVideo } from '../shapes.ts'
import { discountOf, need } from './need.ts'
import { kTokens, rate } from './price-words.ts'
import type { PricedRun, RunPrice } from './run-price.ts'
import { smartResize, textTokens, transcriptTokens } from './token-counts.ts'

/** The most pixels that Qwen’s models see of a picture, and of a frame. */
const QWEN_PICTURE = 1280 * 32 * 32
const QWEN_FRAME = 640 * 32 * 32
const QWEN_CLIP_TOKENS = 180_224

/** The tokens of what is attached, and how they were counted. */
interface MediaTokens {
  /** Of the pictures of one request. */
  pictures: number
  clips: number
  sound: number
  basis: string
}

interface Rates {
  prompt: number
  image: number
  sound: number
}

/** What words about media cost: at most so much, as nobody knows how long the answer gets. */
export function chatRule(run: PricedRun): RunPrice {
  const { entry, task, facts, view } = run
  const { pricing, chat } = entry
  if (pricing.rule !== 'chat-tokens') throw new Error(`${entry.id}: not a chat rule`)
  if (pricing.media === 'free') {
    return {
      lines: [{ label: 'Free model', amount: 0 }],
      basis: ['chat-tokens: free endpoint ($0)'],
    }
  }

  const prompt = need(view, 'ep.prompt')
  const completion = need(view, 'ep.completion')
  const rates: Rates = {
    prompt,
    image: view.get('ep.image') ?? prompt,
    sound: pricing.media === 'gemini-3' ? need(view, 'ep.audio') : prompt,
  }
  const share = 1 - discountOf(view)
  const requests = task === 'caption' ? Math.max(1, facts.images.length) : 1
  const answer =
    task === 'transcript' ? transcriptTokens(facts.audioSeconds) : (chat?.maxTokens?.[task] ?? 1000)
  const text = wordTokens(run)
  const { pictures, clips, sound, basis } = mediaTokens(pricing.media, run, rates)

  const tokensIn = requests * (text + pictures) + clips + sound
  const costIn =
    requests * (text * rates.prompt + pictures * rates.image) +
    clips * rates.prompt +
    sound * rates.sound
  const most = requests * answer
  const photos = requests > 1 ? ` (${requests} photos)` : ''
  return {
    lines: [
      { label: `Input ≈ ${kTokens(tokensIn)} tokens${photos}`, amount: costIn * share },
      {
        label: `Answer: at most ${kTokens(most)} tokens × ${rate(completion)}`,
        amount: most * completion * share,
      },
    ],
    isMost: true,
    basis: [`chat-tokens ${basis}; output ≤ max_tokens ${answer}`],
    variable: { per: completion * share, max: most, unit: 'token' },
  }
}

/** Of the words of one request, with what a caption’s form takes. */
function wordTokens({ entry, task, facts }: PricedRun): number {
  const words = promptText(task, facts.prompt)
  if (task !== 'caption') return textTokens(words)
  if (entry.chat?.json === 'object') return textTokens(`${words}\n\n${CAPTION_IN_WORDS}`)
  const schema = entry.chat?.json === 'schema' ? JSON.stringify(CAPTION_SCHEMA).length / 3 : 0
  return textTokens(words) + Math.ceil(schema)
}

function mediaTokens(
  media: Exclude<ChatPricing['media'], 'free'>,
  run: PricedRun,
  { prompt, sound }: Rates,
): MediaTokens {
  const { task, facts } = run
  const pictures = task === 'caption' ? 1 : facts.images.length
  const clipSeconds = facts.videos.reduce((sum, { duration }) => sum + Math.ceil(duration), 0)
  const soundSeconds = (facts.sounds ?? []).reduce((sum, { duration }) => sum + duration, 0)
  const heard = clipSeconds + Math.ceil(facts.audioSeconds + soundSeconds)
  switch (media) {
    case 'gemini-3':
      return {
        pictures: 1120 * pictures,
        clips: 70 * clipSeconds,
        sound: 32 * heard,
        basis: `(Gemini 3): 1120 per image, 70 per video second (1 fps), sound 32/s at the audio rate ${rate(sound)}, text ≈ chars/3`,
      }
    case 'estimate':
      return {
        pictures: 1600 * pictures,
        clips: 300 * clipSeconds,
        sound: 32 * Math.ceil(soundSeconds),
        basis: `(estimate): ≈ 1600 per image, ≈ 300 per video second, all at ${rate(prompt)}`,
      }
    default:
      return { ...qwenTokens(run, rate(prompt)), sound: 7 * heard }
  }
}

function qwenTokens({ entry, task, facts }: PricedRun, price: string): Omit<MediaTokens, 'sound'> {
  const { image, video } = entry.prep
  const height = video?.maxHeight ?? 360
  const photos = task === 'caption' ? facts.images.slice(0, 1) : facts.images
  return {
    pictures: tokensOfAll(photos, (photo) => {
      const size = fitImage(photo.width, photo.height, image?.maxEdge ?? 1024)
      return gridTokens(size, QWEN_PICTURE) + 2
    }),
    clips: tokensOfAll(facts.videos, (clip) => {
      const size = fitVideo(clip.width, clip.height, height)
      const tokens = Math.ceil(clip.duration) * gridTokens(size, QWEN_FRAME) + 2
      return Math.min(QWEN_CLIP_TOKENS, tokens)
    }),
    basis: `(Qwen omni): images smart-resized (H'·W'/1024 + 2), video ${height}p frames at 2 fps paired, sound 7/s, all at ${price}`,
  }
}

function gridTokens([width, height]: [number, number], maxPixels: number): number {
  const [gridWidth, gridHeight] = smartResize(width, height, maxPixels)
  return (gridWidth * gridHeight) / 1024
}

type Facts = RunFacts['images'][number] | RunFacts['videos'][number]

function tokensOfAll<Item extends Facts>(
  items: readonly Item[],
  tokens: (item: Item) => number,
): number {
  return items.reduce((total, item) => total + tokens(item), 0)
}
