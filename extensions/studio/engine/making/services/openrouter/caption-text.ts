import { isRecord, parseJson } from '#packages/contracts'

/** A caption with its tags, from a model’s JSON; what is none stays as it came. */
export function captionText(answer: string): string {
  const bare = answer
    .trim()
    .replace(/^```(?:json)?\s*/, '')
    .replace(/\s*```$/, '')
  const json = parseJson(bare)
  if (!isRecord(json) || typeof json.caption !== 'string') return answer.trim()
  const tags = Array.isArray(json.tags) ? json.tags : []
  const marked = tags.map((tag) => `#${String(tag).replace(/^#|\s+/g, '')}`)
  return `${json.caption.trim()}\n\n${marked.join(' ')}`.trim()
}
