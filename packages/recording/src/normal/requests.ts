import { basename } from 'node:path'
import type {
  BenchRequest,
  ExecRequest,
  FetchRequest,
  NormaliseOptions,
  SpawnRequest,
} from '../types/index.ts'
import { bodyOf } from './body-of.ts'
import { SECRET_FIELD } from './field-names.ts'
import { isNonce, stabiliseText, stabiliseValue } from './stabilise.ts'

/** Reads a request’s body from a copy. Throws for what isn’t a web address. */
export async function normaliseFetch(
  input: string | URL | Request,
  init: RequestInit | undefined,
  options: NormaliseOptions,
): Promise<FetchRequest> {
  const request = typeof input === 'object' && 'url' in input ? input : undefined
  const url = addressOf(input)
  const type =
    new Headers(init?.headers).get('content-type') ?? request?.headers.get('content-type')
  const media = type?.split(';')[0]?.trim()
  const query = queryOf(url.searchParams, options)
  const sent = init?.body ?? (request?.body ? await request.clone().text() : undefined)
  const body = await bodyOf(sent, options)
  return {
    method: (init?.method ?? request?.method ?? 'GET').toUpperCase(),
    host: url.host,
    path: stabiliseText(decodeURIComponent(url.pathname), options),
    ...(Object.keys(query).length > 0 && { query }),
    ...(media && { type: media }),
    ...(body !== undefined && { body }),
  }
}

/** The address that a fetch is asked for. Throws for what is none. */
export function addressOf(input: string | URL | Request): URL {
  return new URL(typeof input === 'object' && 'url' in input ? input.url : input)
}

function queryOf(params: URLSearchParams, options: NormaliseOptions): Record<string, unknown> {
  const names = [...new Set(params.keys())].sort()
  return Object.fromEntries(
    names
      .filter((name) => !SECRET_FIELD.test(name))
      .map((name) => {
        const values = params
          .getAll(name)
          .map((value) => (isNonce(name, names) ? '<nonce>' : stabiliseValue(value, options)))
        return [name, values.length > 1 ? values : values[0]]
      }),
  )
}

export function execRequest(
  command: string,
  args: string[],
  run: { input?: string; cwd?: string },
  options: NormaliseOptions,
): ExecRequest {
  const { input, cwd } = run
  const request: ExecRequest = { cmd: basename(command), args: args.map(programArg), input, cwd }
  return stabiliseValue(request, options) as ExecRequest
}

export function spawnRequest(
  command: string,
  args: string[],
  run: { input?: string; plain?: boolean; lines?: string | RegExp },
  options: NormaliseOptions,
): SpawnRequest {
  const request: SpawnRequest = {
    cmd: basename(command),
    args: args.map(programArg),
    input: run.input,
    plain: run.plain || undefined,
    lines: run.lines === undefined ? undefined : String(run.lines),
  }
  return stabiliseValue(request, options) as SpawnRequest
}

/** Where ffmpeg lies differs from machine to machine, and where the Node that runs a page’s code. */
function programArg(arg: string): string {
  return arg
    .replace(/^(?:\/.*\/)?(ffmpeg|ffprobe)$/s, '<$1>')
    .replace(/^node:\/.+$/s, 'node:<node>')
}

export function benchRequest(run: BenchRequest, options: NormaliseOptions): BenchRequest {
  return stabiliseValue(run, options) as BenchRequest
}
