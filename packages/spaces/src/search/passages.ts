/** The most characters of a passage. */
const LONGEST = 1_200

/** Paragraphs are gathered until a passage has so many characters. */
const SHORTEST = 400

/** A stretch of a source’s text. */
export interface Passage {
  /** The source’s id. */
  source: string
  text: string
}

/** A text in passages, in its order: short paragraphs together, long ones cut. */
export function passagesOf(source: string, text: string): Passage[] {
  const passages: string[] = []
  let open = ''

  function close() {
    if (open) passages.push(open)
    open = ''
  }

  for (const paragraph of text.split(/\n\s*\n/).map((each) => each.trim())) {
    if (paragraph === '') continue
    if (paragraph.length > LONGEST) {
      close()
      passages.push(...piecesOf(paragraph))
      continue
    }
    open = open ? `${open}\n\n${paragraph}` : paragraph
    if (open.length >= SHORTEST) close()
  }
  close()
  return passages.map((passage) => ({ source, text: passage }))
}

/** A long paragraph, cut where a sentence or at least a word ends. */
function piecesOf(paragraph: string): string[] {
  const pieces: string[] = []
  let rest = paragraph
  while (rest.length > LONGEST) {
    const window = rest.slice(0, LONGEST)
    const sentence = Math.max(window.lastIndexOf('. '), window.lastIndexOf('\n')) + 1
    const blank = window.lastIndexOf(' ')
    const cut = [sentence, blank].find((at) => at > LONGEST / 2) ?? LONGEST
    pieces.push(rest.slice(0, cut).trim())
    rest = rest.slice(cut).trim()
  }
  return [...pieces, rest]
}
