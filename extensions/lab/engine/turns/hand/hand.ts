import { randomBytes } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { delimiter } from 'node:path'
import { badInput, problemOf } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { listenHere } from '#packages/helpers'
import { lab } from '../../state/lab.ts'
import type { RunBy } from '../../types/runs.ts'
import type { Hand } from '../../types/turns.ts'
import { EXIT_MARK } from './exit-mark.ts'
import { type HandWork, runCommand } from './run-command.ts'
import { writeShim } from './write-shim.ts'

/** Letters of one command: no system hands a program more. */
const MOST_COMMAND = 4_000_000

/** Has a coding helper’s `python` run on the bench; `by` is asked at each run. */
export async function openHand(experiment: string, pile: string, by: () => RunBy): Promise<Hand> {
  const { e, cache } = lab()
  const programs = writeShim(cache)
  const pass = randomBytes(24).toString('hex')
  const end = new AbortController()
  const work: HandWork = { experiment, by, folder: pile, signal: end.signal }
  const { url, close } = await listenHere((request, response) => {
    const { method, url: path, headers } = request
    const isHelper = headers.authorization === `Bearer ${pass}`
    if (method !== 'POST' || path !== '/run' || !isHelper) return response.writeHead(404).end()
    return inEngine(e, () => answer(request, response, work))
  })
  return {
    url,
    pass,
    programs,
    env: (path) => ({
      PATH: [programs, path].filter(Boolean).join(delimiter),
      LAB_HAND: url,
      LAB_HAND_PASS: pass,
      LAB_EXPERIMENT: experiment,
    }),
    async close() {
      end.abort()
      await close()
    },
  }
}

/** Failures travel as lines and the exit code. */
async function answer(request: IncomingMessage, response: ServerResponse, work: HandWork) {
  response.writeHead(200, {
    'content-type': 'text/plain; charset=utf-8',
    'cache-control': 'no-store',
  })
  // The first line may wait for the person.
  response.flushHeaders()
  const print = (line: string) => response.write(`${line}\n`)
  let exit = 1
  try {
    const [folder = '', ...args] = await typedWords(request)
    exit = await runCommand({ ...work, folder: folder || work.folder }, args, print)
  } catch (error) {
    print(problemOf(error).line)
  }
  response.end(`${EXIT_MARK} ${exit}\n`)
}

/** The folder that the command was typed in, then its arguments. */
async function typedWords(request: IncomingMessage): Promise<string[]> {
  let body = ''
  for await (const part of request.setEncoding('utf8')) {
    body += part
    if (body.length > MOST_COMMAND) throw badInput('That command is too long.')
  }
  return body.replace(/\0$/, '').split('\0')
}
