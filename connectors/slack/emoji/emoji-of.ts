import { own } from '#packages/workflow'
import table from './emoji.json' with { type: 'json' }

/** By Slack’s name; made from the iamcal shortcodes of emojibase-data 17.0.0 (MIT). */
const EMOJI: Record<string, string> = table

/**
 * The emoji that Slack calls so, with its skin tone ("wave::skin-tone-3"). A workspace’s own ones
 * stay names.
 */
export function emojiOf(name: string): string {
  const [base = '', tone = ''] = name.split('::')
  const character = own(EMOJI, base)
  return character ? toned(character, own(EMOJI, tone)) : `:${name}:`
}

/** The tone belongs to the person, who is drawn first: "👩🏽‍💻". */
function toned(drawn: string, tone: string | undefined): string {
  if (!tone) return drawn
  const [person = '', ...rest] = drawn
  return person + tone + rest.join('').replace(/^\uFE0F/, '')
}

/** Slack’s name of an emoji that was drawn, or written as ":eyes:" or "eyes". */
export function nameOfEmoji(emoji: string): string {
  const text = emoji.trim()
  const [tone] = /\p{Emoji_Modifier}/u.exec(text) ?? []
  const name = nameOfDrawn(text) ?? nameOfDrawn(text.replace(tone ?? '', ''))
  if (!name) return text.replace(/^:|:$/g, '')
  return tone && tone !== text ? `${name}::${nameOfDrawn(tone)}` : name
}

function nameOfDrawn(emoji: string): string | undefined {
  return Object.entries(EMOJI).find(([, one]) => plain(one) === plain(emoji))?.[0]
}

/** Some write "❤" with the sign that asks for colours, some without. */
function plain(emoji: string) {
  return emoji.replaceAll('\uFE0F', '')
}
