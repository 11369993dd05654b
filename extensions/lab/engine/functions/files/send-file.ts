import { basename } from 'node:path'
import { count, type FunctionContext, type FunctionResult } from '#packages/contracts'
import { fileSettingsOf } from '../../../catalogue/tools.ts'
import { grant } from '../../asks/grant.ts'
import { type GoOptions, goEnded, goFile, goWords } from '../../files/execute/go-file.ts'
import { goKey } from '../../files/execute/goes.ts'
import { objectWords } from '../../files/file-tools.ts'
import { wordsOf } from '../../play/session/block-words.ts'
import { SEND_WAIT_S } from '../../play/session/waits.ts'
import { joined } from '../../runs/words.ts'
import { codeWords, lastPrinted, msWords } from '../printed.ts'
import { signalOf } from '../whose-call.ts'
import { runInExperiment } from './run-in-experiment.ts'
import type { FileInput, SentFile } from './sent-file.ts'

type FileCall = Pick<GoOptions, 'run' | 'signal'>

/** Runs a file with its tool’s Execute, or a program of an experiment on the bench. */
export async function runSendFile(input: FileInput, ctx: FunctionContext): Promise<FunctionResult> {
  const { tool, path, experiment } = input
  if (experiment !== undefined) return runInExperiment({ ...input, experiment }, ctx)
  const refusal = await grant(ctx, { tool }, path)
  if (refusal) return refusal
  const call = { run: ctx.run.id, signal: signalOf(ctx) }
  return runsOnCard(tool) ? typeFile(input, call) : executeFile(input, call)
}

/** Whether Execute types a line on the tool’s own card. */
export function runsOnCard(tool: string): boolean {
  return fileSettingsOf(tool)?.by === 'console'
}

async function typeFile(input: FileInput, { signal }: FileCall): Promise<FunctionResult> {
  const { tool, path, wait = SEND_WAIT_S, rows, cols } = input
  const { view, block, line = '' } = await goFile(tool, path, { rows, cols, wait, signal })
  const words = block ? wordsOf(block) : null
  const data: SentFile = {
    tool,
    state: view.state,
    where: view.where,
    block: words,
    file: path,
    cmd: line || null,
    bad: null,
    made: [],
    exit: words?.code ?? null,
    printed: lastPrinted(words?.output),
    took: words?.ms ?? null,
  }
  const name = basename(path)
  const card = `on ${objectWords(tool)}’s card`
  const open = `#/lab/tool:${tool}`
  if (!words) return { summary: `${line} is typed ${card} once its prompt shows`, open, data }
  if (words.going) return { summary: `${name} is going ${card}`, open, data }
  return { summary: `${words.failed ? `${name} failed` : `Ran ${name}`} ${card}`, open, data }
}

async function executeFile(input: FileInput, call: FileCall): Promise<FunctionResult> {
  const { tool, path, wait = SEND_WAIT_S, rows, cols } = input
  const { view: begun, already: isOther } = await goFile(tool, path, { rows, cols, ...call })
  // The end of another call’s file is no end of this one’s.
  const view = isOther || wait <= 0 ? begun : await goEnded(tool, wait * 1000)
  const { state, where, go, exit } = view
  const block = goWords(view) ?? null
  const data: SentFile = {
    tool: goKey(tool),
    state,
    where,
    block,
    file: go?.path ?? null,
    cmd: go?.cmd ?? null,
    bad: go?.bad ?? null,
    made: go?.made ?? [],
    exit: exit?.code ?? block?.code ?? null,
    printed: lastPrinted(block?.output),
    took: block?.ms ?? null,
  }
  const name = go?.name ?? basename(path)
  if (isOther) return { summary: `${name} is still going: lab.send_stop stops it`, data }
  return { summary: fileSummary(name, data), data }
}

function fileSummary(name: string, data: SentFile): string {
  const { state, block, exit, bad, made, took: ms } = data
  if (state === 'open') return `${name} is going`
  if (block?.failed || exit) {
    const line = bad ? `line ${bad.line}` : ''
    return joined(`${name} failed`, codeWords(exit), line, msWords(ms))
  }
  const wrote = made.length > 0 ? `wrote ${count(made.length, 'file')}` : ''
  return joined('Done', msWords(ms), wrote)
}
