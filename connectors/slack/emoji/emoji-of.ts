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
  const drawn = own(EMOJI, base)
  return drawn ? drawn + (own(EMOJI, tone) ?? '') : `:${name}:`
}

/** Slack’s name of an emoji that was drawn, or written as ":eyes:" or "eyes". */
export function nameOfEmoji(emoji: string): string {
  const said = emoji.trim()
  const drawn = Object.entries(EMOJI).find(([, one]) => plain(one) === plain(said))
  return drawn?.[0] ?? said.replace(/^:|:$/g, '')
}

/** Some write "❤" with the sign that asks for colours, some without. */
function plain(emoji: string) {
  return emoji.replaceAll('\uFE0F', '')
}
