import type { LabCard } from '#packages/contracts'
import type { NotebookCell } from './notebook.ts'
import { outputCard } from './output-card.ts'

/** Letters. */
const MOST_WORDS = 900

/** What an experiment gets of a notebook. */
interface NotebookContents {
  /** By their paths in the place. */
  files: Map<string, string | Buffer>
  /** Those of the files that hold a cell’s code. */
  programs: { path: string; lines: number }[]
  /** In the order of the cells. */
  cards: LabCard[]
  /** How many of the cards show an output, and how many a cell of words. */
  outputs: number
  words: number
}

/** The code and pictures of a notebook as files, and all that isn’t code as cards. */
export function notebookContents(cells: NotebookCell[], notebook: string): NotebookContents {
  const contents: NotebookContents = {
    files: new Map(),
    programs: [],
    cards: [],
    outputs: 0,
    words: 0,
  }
  const { files, programs, cards } = contents
  const first = cells.find((cell) => cell.cell_type === 'markdown')
  for (const cell of cells) {
    const { cell_type: type, source } = cell
    if (type === 'markdown' && cell !== first && source.trim()) {
      const text = source.length > MOST_WORDS ? `${source.slice(0, MOST_WORDS - 2)}…` : source
      cards.push({ kind: 'words', text })
      contents.words += 1
    }
    if (type !== 'code') continue

    const n = programs.length + 1
    const stem = `cells/${String(n).padStart(2, '0')}`
    const path = `${stem}.py`
    const code = source && !source.endsWith('\n') ? `${source}\n` : source
    files.set(path, code)
    programs.push({ path, lines: code.split('\n').length - 1 })
    let pictures = 0
    for (const output of cell.outputs) {
      const png = output.data['image/png'].replace(/\s+/g, '')
      const picture = png ? `${stem}-out${++pictures}.png` : undefined
      if (picture) files.set(picture, Buffer.from(png, 'base64'))
      const card = outputCard(output, { n, file: path, notebook }, picture)
      if (!card) continue
      cards.push(card)
      contents.outputs += 1
    }
  }
  return contents
}
