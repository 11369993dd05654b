import { own } from '#packages/workflow'
import emoji from './emoji.json' with { type: 'json' }

/**
 * The emoji that Slack calls so, with its skin tone ("wave::skin-tone-3"); a workspace’s own ones stay
 * names. The table is made from the iamcal shortcodes of emojibase-data 17.0.0 (MIT).
 */
export function emojiOf(name: string): string {
  const [base = '', tone = ''] = name.split('::')
  const drawn = own(emoji as Record<string, string>, base)
  return drawn ? drawn + (own(emoji as Record<string, string>, tone) ?? '') : `:${name}:`
}
