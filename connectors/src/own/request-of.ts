import { isRecord } from '#packages/contracts'
import type { ApiOperation } from '../types.ts'
import { type Api, withoutEndSlashes } from './read-spec.ts'

type Args = Record<string, unknown>

/** A path that steps out of where it was put. */
const STEP = /^(\.|%2e){1,2}$/i

/** The request of one call of an API’s tool. */
export function requestOf(
  { base, auth }: Pick<Api, 'base' | 'auth'>,
  { op }: { op: ApiOperation },
  args: Args,
  key?: string,
) {
  const headers = new Map([['accept', 'application/json']])
  const query = new URLSearchParams()
  const { method, path, body } =
    op.method === '*' ? saidCall(args, query) : toolCall(op, args, query, headers)

  if (key && auth.in === 'query') query.set(auth.name, key)
  if (key && auth.in === 'header')
    headers.set(auth.name.toLowerCase(), auth.bearer ? `Bearer ${key}` : key)
  const sent = method === 'GET' ? undefined : (body ?? undefined)
  if (sent !== undefined) headers.set('content-type', 'application/json')

  // An address that was given with a query has it in every request: its key may be there.
  const [root = '', always] = base.split('?', 2)
  const address = `${withoutEndSlashes(root)}${path.startsWith('/') ? '' : '/'}${path}`
  const joint = address.includes('?') ? '&' : '?'
  const whole = [always, String(query)].filter(Boolean).join('&')
  return {
    address: whole ? `${address}${joint}${whole}` : address,
    request: {
      method,
      headers: Object.fromEntries(headers),
      ...(sent !== undefined && { body: JSON.stringify(sent) }),
    },
  }
}

/** The call says its method and path itself. */
function saidCall(args: Args, query: URLSearchParams) {
  if (isRecord(args.query)) {
    for (const [name, value] of Object.entries(args.query)) query.set(name, parameterText(value))
  }
  const method = typeof args.method === 'string' ? args.method.toUpperCase() : 'GET'
  return { method, path: typeof args.path === 'string' ? args.path : '/', body: args.body }
}

function toolCall(
  op: ApiOperation,
  args: Args,
  query: URLSearchParams,
  headers: Map<string, string>,
) {
  let { path } = op
  for (const { name, in: place } of op.params) {
    const value = args[name]
    if (value === undefined || value === null) continue
    if (place === 'query') query.set(name, parameterText(value))
    else if (place === 'header') headers.set(name.toLowerCase(), parameterText(value))
    else path = filled(path, name, encodeURIComponent(parameterText(value).toWellFormed()))
  }
  return { method: op.method, path, body: op.body ? args.body : undefined }
}

/** A value that would lead to another path stays out, as a missing one does. */
function filled(path: string, name: string, value: string) {
  const whole = path.replace(`{${name}}`, () => value)
  return whole.split('/').some((segment) => STEP.test(segment)) ? path : whole
}

function parameterText(value: unknown): string {
  if (Array.isArray(value)) return value.map(parameterText).join(',')
  return isRecord(value) ? JSON.stringify(value) : String(value)
}
