import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { badInput, count, missing } from '#packages/contracts'
import { safeName } from '#packages/os'
import { diskFiles } from '#packages/store'
import { showCard } from '../../cards/cards.ts'
import { indexExperiment } from '../../places/indexed.ts'
import { nameFrom, uniqueName } from '../../places/names.ts'
import { questionMd } from '../../places/question.ts'
import { mark, openSession } from '../../places/sessions.ts'
import { makePlace, pileFor } from '../../places/workspace.ts'
import { bytesWords, joined } from '../../runs/words.ts'
import { changed } from '../../state/changed.ts'
import { lab } from '../../state/lab.ts'
import type { ImportedNotebook, NotebookAsk } from '../../types/share.ts'
import { type NotebookCell, readNotebook } from './notebook.ts'
import { notebookContents } from './notebook-contents.ts'

/** Letters. */
const MOST_NAME = 120
const MOST_TITLE = 120
const MOST_QUESTION = 600
/** Bytes: all of it is held at once. */
const MOST_FILE = 256 * 1024 * 1024

/** The last is a name with a NUL in it. */
const NOT_THERE = ['ENOENT', 'ENOTDIR', 'ERR_INVALID_ARG_VALUE']

/** Makes an experiment of a Jupyter notebook, and runs nothing. Throws 400. */
export async function importNotebook(ask: NotebookAsk): Promise<ImportedNotebook> {
  const { root, log, closed } = lab()
  const name = notebookName(ask)
  const text = ask.text ?? (await textAt(ask.path, name))
  const cells = readNotebook(text, name)
  const { title, question } = titleIn(cells, name)
  const { files, programs, outputs, words, cards } = notebookContents(cells, name)

  const id = uniqueName(root, nameFrom(title))
  const fill = async (place: string) => {
    const to = diskFiles(place)
    to.writeBytes(name, text)
    for (const [path, bytes] of files) {
      await nextTurn()
      to.writeBytes(path, bytes)
    }
    const data = [{ name, origin: 'imported, nothing run' }]
    // It comes last: what a quit leaves without it is no experiment.
    to.writeBytes('question.md', questionMd({ title, text: question || title, data }))
  }
  await makePlace(root, id, id, fill, { message: `Lab: imported ${name}` })
  closed.throwIfAborted()
  openSession(id, title)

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
  /** Lets others have their turn. The person may rename or delete the experiment then. */
  const placeNow = async () => {
    await nextTurn()
    closed.throwIfAborted()
    return pileFor(id)
  }
  for (const { path, lines } of programs) {
    await placeNow()
    const news = `Wrote ${path} · ${count(lines, 'line')} · from ${name}`
    mark(id, 'lab.file', news, { path, lines, state: 'new' }, 0)
  }
  let shown = 0
  for (const card of cards) {
    const answer = showCard(id, await placeNow(), { card })
    if (!answer.ok) continue
    const { n, path, card: result } = answer
    mark(id, 'lab.card', result.title ?? 'Words', { n, path, kind: result.kind }, 0)
    shown += 1
  }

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
    cards: shown,
    line,
  }
}

function notebookName({ name, path }: NotebookAsk): string {
  const whole = name?.trim() || (path && basename(path)) || 'notebook.ipynb'
  const last = safeName(whole.split(/[/\\]/).at(-1) ?? '', MOST_NAME)
  return /\.ipynb$/i.test(last) ? last : `${last}.ipynb`
}

async function textAt(path = '', name = ''): Promise<string> {
  if (!path) throw badInput('Name a notebook to import.')
  const file = await stat(path).catch((error) => {
    if (!NOT_THERE.includes(error.code)) throw error
  })
  // A pipe would never end.
  if (!file?.isFile()) throw missing(`There is no .ipynb file at ${path}.`)
  if (file.size > MOST_FILE) {
    throw badInput(`${name} is too big to import: it has ${bytesWords(file.size)}.`, {
      fix: 'Clear its outputs in Jupyter, then import it again.',
    })
  }
  return readFile(path, 'utf8')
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
