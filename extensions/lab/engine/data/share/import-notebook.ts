import { readFile } from 'node:fs/promises'
import { basename } from 'node:path'
import { count, type LabCard, missing } from '#packages/contracts'
import { safeName } from '#packages/os'
import { diskFiles } from '#packages/store'
import { showCard } from '../../cards/cards.ts'
import { indexExperiment } from '../../places/indexed.ts'
import { questionMd } from '../../places/question.ts'
import { mark, openSession } from '../../places/sessions.ts'
import { makeExperiment } from '../../places/workspace.ts'
import { joined } from '../../runs/words.ts'
import { snapshot } from '../../snapshots/snapshots.ts'
import { changed } from '../../state/changed.ts'
import { lab } from '../../state/lab.ts'
import type { ImportedNotebook, NotebookAsk } from '../../types/share.ts'
import { type NotebookCell, readNotebook } from './notebook.ts'
import { outputCard } from './output-card.ts'

/** Letters. */
const MOST_NAME = 120
const MOST_TITLE = 120
const MOST_QUESTION = 600
const MOST_WORDS = 900

/** Makes an experiment of a Jupyter notebook, and runs nothing. Throws 400. */
export async function importNotebook(ask: NotebookAsk): Promise<ImportedNotebook> {
  const { root, log } = lab()
  const name = notebookName(ask)
  const text = ask.text ?? (await textAt(ask.path))
  const cells = readNotebook(text, name)
  const { title, question } = titleIn(cells, name)

  const { id, pile } = await makeExperiment(root, { question: title })
  const files = diskFiles(pile)
  const data = [{ name, origin: 'imported, nothing run' }]
  files.writeBytes('question.md', questionMd({ title, text: question || title, data }))
  files.writeBytes(name, text)
  openSession(id, title)
  const { programs, outputs, words, cards } = writeCells(pile, cells, name)

  const line = joined(
    `Made from ${name}`,
    programs.length === 1
      ? `1 cell → ${programs[0]?.path}`
      : `${programs.length} cells → ${programs.length} files in cells/`,
    `${count(outputs, 'output')} → cards`,
    words > 0 ? `${count(words, 'markdown cell')} → words` : '',
    'nothing ran',
  )
  mark(id, 'lab.line', line, { imported: name }, 0)
  for (const { path, lines } of programs) {
    const news = `Wrote ${path} · ${count(lines, 'line')} · from ${name}`
    mark(id, 'lab.file', news, { path, lines, state: 'new' }, 0)
  }
  const answers = cards.map((card) => showCard(id, pile, { card })).filter((answer) => answer.ok)
  for (const { n, path, card } of answers) {
    mark(id, 'lab.card', card.title ?? 'Words', { n, path, kind: card.kind }, 0)
  }

  await snapshot(pile, `Lab: imported ${name}`).catch((error) =>
    log(`lab: ${id}: its snapshot wasn’t taken; the next run takes it`, error),
  )
  indexExperiment(id)
  log(
    `lab: ${id}: imported from ${name} (${count(programs.length, 'cell')}, ${count(outputs, 'output')})`,
  )
  changed('experiments')
  return {
    experiment: id,
    title,
    cells: programs.length,
    files: programs.map(({ path }) => path),
    cards: answers.length,
    line,
  }
}

function notebookName({ name, path }: NotebookAsk): string {
  const whole = name?.trim() || (path && basename(path)) || 'notebook.ipynb'
  const last = safeName(whole.split(/[/\\]/).at(-1) ?? '', MOST_NAME)
  return /\.ipynb$/i.test(last) ? last : `${last}.ipynb`
}

async function textAt(path = ''): Promise<string> {
  try {
    return await readFile(path, 'utf8')
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException
    if (!['ENOENT', 'ENOTDIR', 'EISDIR'].includes(code)) throw error
    throw missing(`There is no .ipynb file at ${path}.`)
  }
}

/** Its first large heading, and what the first words say below it. */
function titleIn(cells: NotebookCell[], name: string) {
  const texts = cells.filter((cell) => cell.cell_type === 'markdown').map((cell) => cell.source)
  const headings = texts
    .flatMap((text) => text.split('\n'))
    .map((line) => /^#{1,3}\s+(.*)/.exec(line))
  const heading = headings.find((match) => match)?.[1] ?? ''
  const stem = name.replace(/\.ipynb$/i, '')
  const title = plain(heading) || plain(stem.replace(/[-_]+/g, ' ')) || 'Notebook'
  const [paragraph = ''] = (texts[0] ?? '')
    .split('\n')
    .filter((line) => !/^#{1,6}\s/.test(line))
    .join('\n')
    .trim()
    .split(/\n\s*\n/)
  return { title, question: paragraph.replace(/\s+/g, ' ').slice(0, MOST_QUESTION) }
}

function plain(words: string) {
  return words.replace(/[*_`]/g, '').trim().slice(0, MOST_TITLE)
}

/** Writes the code and its pictures into the place, and makes cards of all that isn’t code. */
function writeCells(pile: string, cells: NotebookCell[], notebook: string) {
  const files = diskFiles(pile)
  const programs: { path: string; lines: number }[] = []
  const cards: LabCard[] = []
  let words = 0
  let outputs = 0
  const first = cells.find((cell) => cell.cell_type === 'markdown')
  for (const cell of cells) {
    const { cell_type: type, source } = cell
    if (type === 'markdown' && cell !== first && source.trim()) {
      const text = source.length > MOST_WORDS ? `${source.slice(0, MOST_WORDS - 2)}…` : source
      cards.push({ kind: 'words', text })
      words += 1
    }
    if (type !== 'code') continue

    const n = programs.length + 1
    const stem = `cells/${String(n).padStart(2, '0')}`
    const path = `${stem}.py`
    const code = source && !source.endsWith('\n') ? `${source}\n` : source
    files.writeBytes(path, code)
    programs.push({ path, lines: code.split('\n').length - 1 })
    let pictures = 0
    for (const output of cell.outputs) {
      const png = output.data['image/png'].replace(/\s+/g, '')
      const picture = png ? `${stem}-out${++pictures}.png` : undefined
      if (picture) files.writeBytes(picture, Buffer.from(png, 'base64'))
      const card = outputCard(output, { n, file: path, notebook }, picture)
      if (!card) continue
      cards.push(card)
      outputs += 1
    }
  }
  return { programs, outputs, words, cards }
}
