const MAKERS: ReadonlyMap<string, string> = new Map([
  ['lumaai', 'Luma'],
  ['luma', 'Luma'],
  ['bytedance', 'ByteDance'],
  ['vidu', 'Vidu'],
  ['klingai', 'Kling'],
  ['kling', 'Kling'],
  ['minimax', 'MiniMax'],
  ['pixverse', 'PixVerse'],
  ['google', 'Google'],
  ['bfl', 'Black Forest Labs'],
  ['alibaba', 'Alibaba'],
  ['xai', 'xAI'],
  ['runway', 'Runway'],
  ['lightricks', 'Lightricks'],
  ['heygen', 'HeyGen'],
])

/** Makers by the words of their refusals; the first match holds. */
const REFUSALS: readonly (readonly [words: RegExp, maker: string])[] = [
  [/seedance|^The request failed because the (?:input|output)/i, 'ByteDance'],
  [/Green net/i, 'Alibaba'],
  [/(?:Request|Content) Moderated \(Moderation Reasons/, 'Black Forest Labs'],
  [/risk control system/i, 'Kling'],
  [/new_sensitive/, 'MiniMax'],
  [/AuditSubmitIllegal/, 'Vidu'],
  [/Responsible AI practices|^Veo\b|ai\.google\.dev/, 'Google'],
  [/platform\.openai\.com/, 'OpenAI'],
]

/** A maker’s name as people know it, of the id that a service writes. */
export function makerName(id: string): string {
  const name = id.trim()
  return MAKERS.get(name.toLowerCase()) ?? name
}

export function makerOfRefusal(message: string): string | undefined {
  return REFUSALS.find(([words]) => words.test(message))?.[1]
}
