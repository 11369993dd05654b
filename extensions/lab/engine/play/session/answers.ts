import { appendFileSync, mkdirSync, rmSync, statSync, truncateSync } from 'node:fs'
import { basename, dirname, relative } from 'node:path'
import { badInput, inTurn, present, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { freeName } from '#packages/os'
import { changed } from '../../state/changed.ts'
import { lab } from '../../state/lab.ts'
import type { AnswerPage, WholeAnswer } from '../../types/answers.ts'
import type { CardOf, PlaySession } from '../../types/play.ts'
import { sessionKey } from '../play-tools.ts'
import { folded, pageOf, rowNumber } from './answer-of.ts'
import { csvOf } from './csv-of.ts'
import { typeHidden } from './hidden-lines.ts'
import { keepPlan, linesFor } from './keep-plan.ts'
import { playground } from './playground.ts'
import { SEND_WAIT_S } from './waits.ts'
import { writeNew } from './write-new.ts'

/** Until a program has written its file, the name looks free. */
const keeps = perEngine(() => inTurn())

/** A page of the rows that line `n` was answered with. */
export function readAnswer(
  tool: string,
  n: number,
  { experiment, ...page }: CardOf & { from?: number; count?: number } = {},
): AnswerPage {
  const session = openedSession(tool, experiment)
  const { query, cols, rows, ms } = wholeAnswer(session, tool, n)
  const from = rowNumber(page.from ?? 0)
  const count = rowNumber(page.count ?? pageOf(session))
  return present({
    tool,
    block: n,
    query,
    cols,
    rows: rows.slice(from, from + count),
    from,
    count: rows.length,
    ms,
    kept: keptFile(session, n),
  }) as AnswerPage
}

/** Keeps the whole answer of line `n` as a file; `rows` is their number. */
export async function keepAnswer(
  tool: string,
  n: number,
  { experiment, name }: CardOf & { name?: string } = {},
): Promise<{ name: string; path: string; rows: number }> {
  const session = openedSession(tool, experiment)
  const { dialect, program } = session
  if (!dialect) {
    throw badInput(`${tool} keeps no answers: its card keeps its lines (lab.save_blocks).`)
  }
  const whole = wholeAnswer(session, tool, n)
  if (session.state !== 'open') {
    const line = `${program} ended: open it again and ask once more to keep the answer.`
    throw new TessaryError(line, { status: 409 })
  }

  const path = await keeps()(() => writeAnswer(session, whole, name))
  const file = { name: basename(path), path: relative(lab().root, path).replaceAll('\\', '/') }
  const block = session.blocks.list.find((one) => one.n === n)
  if (block) {
    block.answer = folded(session, whole, file)
    session.blocks.touch(block)
  }
  changed('shelf')
  return { ...file, rows: whole.rows.length }
}

/** Has the program write the answer, or writes the rows that the card holds. */
async function writeAnswer(session: PlaySession, whole: WholeAnswer, name?: string) {
  const { path: planned, lines } = keepPlan(session, whole.query, name)
  const folder = dirname(planned)
  if (lines.length === 0) return writeNew(folder, basename(planned), csvOf(whole))
  mkdirSync(folder, { recursive: true })
  const path = freeName(folder, basename(planned))
  // ClickHouse writes over no file. And that it is there tells that it was written.
  rmSync(path)
  try {
    await haveWritten(session, linesFor(session, whole.query, path))
    const file = statSync(path, { throwIfNoEntry: false })
    if (!file) {
      const line = `${session.program} didn’t write ${basename(path)}.`
      throw new TessaryError(line, { status: 500 })
    }
    if (path.endsWith('.csv')) refuseCut(path, file.size)
  } catch (error) {
    rmSync(path, { force: true })
    throw error
  }
  return path
}

/** sqlite3 says nothing of a full disk. A file that it cut takes no further letter: that is thrown. */
function refuseCut(path: string, size: number) {
  appendFileSync(path, '\n')
  truncateSync(path, size)
}

async function haveWritten(session: PlaySession, lines: string[]) {
  const { dialect, program } = session
  const restores = dialect?.restores ?? []
  const late = `${program} didn’t write the answer in ${SEND_WAIT_S} s.`
  const outputs = await typeHidden(session, lines, { restores, late })
  for (const [index, printed] of outputs.entries()) {
    const failure = restores.includes(lines[index] ?? '') ? undefined : dialect?.failure(printed)
    if (failure) throw new TessaryError(failure, { status: 422 })
  }
}

function openedSession(tool: string, experiment?: string): PlaySession {
  const session = playground().sessions.get(sessionKey(tool, experiment))
  if (session) return session
  throw new TessaryError(`The ${tool} playground isn’t open.`, { status: 409 })
}

function wholeAnswer({ answers, blocks }: PlaySession, tool: string, n: number): WholeAnswer {
  const whole = answers.get(n)
  if (whole) return whole
  if (blocks.list.find((block) => block.n === n)?.answer?.kind === 'rows') {
    throw new TessaryError(`The rows of line ${n} were let go for newer answers.`, {
      fix: 'Ask once more.',
      status: 404,
    })
  }
  throw new TessaryError(`Line ${n} of ${tool} has no answer of rows.`, {
    fix: 'lab.read_blocks names each line and its answer.',
    status: 404,
  })
}

function keptFile({ blocks }: PlaySession, n: number) {
  const answer = blocks.list.find((block) => block.n === n)?.answer
  return answer?.kind === 'rows' ? answer.kept : undefined
}
