import { basename } from 'node:path'
import type { ProgramResult, Programs } from '#packages/engine'
import { keepWords, scrubChunks } from '../normal/keep-answer.ts'
import { execRequest, spawnRequest } from '../normal/requests.ts'
import type { AskingPrograms, Chunk, ExecAnswer, FlowSeams } from '../types/index.ts'
import type { Recording } from './exchanges.ts'
import { keepMade } from './made-files.ts'

/** Programs whose runs are kept, with the files that they made. */
export function recordedPrograms(
  programs: AskingPrograms,
  made: FlowSeams['made'],
  recording: Recording,
): Programs {
  const { options, exchanges } = recording
  // What is kept is what a fence lets out, in place of what was asked for.
  const sentFor = (command: string, args: string[]) => programs.asks?.(command, args) ?? args

  const answerOf = (command: string, args: string[], result: ProgramResult): ExecAnswer => ({
    ...keptResult(result, recording),
    made: keepMade(made(command, args, result.out), recording),
  })

  return {
    async exec(command, args, run) {
      const who = basename(command)
      const sent = sentFor(command, args)
      const request = execRequest(command, sent, run ?? {}, options)
      const exchange = exchanges.begin('exec', { who, request, line: who })
      const result = await programs.exec(command, sent, run)
      exchange.keep(() => ({ answer: answerOf(command, sent, result) }))
      return result
    },

    spawn(command, args, run) {
      const who = basename(command)
      const sent = sentFor(command, args)
      const request = spawnRequest(command, sent, run ?? {}, options)
      const exchange = exchanges.begin('spawn', { who, request, line: who })
      const program = programs.spawn(command, sent, run)
      const chunks: Chunk[] = []
      let stopped: number | undefined
      program.onLine((line, fromError) => {
        chunks.push(fromError ? [exchange.ms(), line, 1] : [exchange.ms(), line])
      })
      return {
        onLine: (hearer) => program.onLine(hearer),
        done: program.done.then((result) => {
          exchange.keep(() => ({
            answer: {
              ...answerOf(command, sent, result),
              chunks: scrubChunks(chunks, options),
              stopped,
            },
          }))
          return result
        }),
        stop(signal) {
          stopped ??= exchange.ms()
          program.stop(signal)
        },
        running: () => program.running(),
      }
    },
  }
}

function keptResult({ code, out, err }: ProgramResult, { dir, options }: Recording): ExecAnswer {
  const output: { text?: string; file?: string } = keepWords(dir, out, options)
  const errors: { text?: string; file?: string } = keepWords(dir, err, options)
  return { code, out: output.text, outFile: output.file, err: errors.text, errFile: errors.file }
}
