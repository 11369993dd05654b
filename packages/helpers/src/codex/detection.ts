import { present } from '#packages/contracts'
import type { HelperDetection } from '../types.ts'

/**
 * What `codex login status` prints, among warnings: "Not logged in", "Logged in using ChatGPT" or
 * "API key configured - sk-…". That piece of a key is shown to nobody.
 */
export function codexDetection(bin: string, printed: string): HelperDetection {
  const lines = printed.split('\n').map((line) => line.trim())
  const signedIn = lines.find((line) => /^(logged in|api key configured)\b/i.test(line))
  if (signedIn === undefined) return { state: 'signed_out', bin }
  const [, how] = /^logged in using (.+)/i.exec(signedIn) ?? []
  return present({ state: 'ready', bin, how: /api key/i.test(signedIn) ? 'API key' : how })
}
