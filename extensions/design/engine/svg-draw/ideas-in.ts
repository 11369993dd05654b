import { upperFirst } from '#packages/contracts'
export interface Idea {
  name: string
  /** One sentence. */
  idea: string
}

/** A name that stands before its idea: "North needle: a compass needle as an N". */
const NAMED = /^(.{2,60}?)\s*(?:[:—–]|\s-)\s+(.{6,})$/s

/** The ideas in a writer’s answer, a line each, whatever it put around them. */
export function ideasIn(text: string, n: number): Idea[] {
  const ideas: Idea[] = []
  for (const raw of text.split('\n')) {
    if (ideas.length === n) break
    const line = raw
      .replace(/^\s*(?:[-*•]|\d+[.)])\s*/, '')
      .replaceAll('**', '')
      .trim()
    if (!line || /^here are\b/i.test(line) || /^ideas?\s*:?$/i.test(line)) continue
    const [, before, after] = NAMED.exec(line) ?? []
    const idea = (after ?? line).replace(/\s+/g, ' ').trim()
    const name = (before ?? firstWords(line)).trim().replace(/[.:]+$/, '')
    if (name && idea) ideas.push({ name: upperFirst(name), idea })
  }
  return ideas
}

function firstWords(line: string) {
  const [head = ''] = line.split(/[,.;]/, 1)
  return head.trim().split(/\s+/).slice(0, 5).join(' ')
}
