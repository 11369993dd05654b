import {
  ANSWER_BYTES,
  askedOf,
  isPhoneRoute,
  isRecord,
  pressOfRoute,
  START,
} from '#packages/contracts'
import { phonesOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { saveNumbers } from '../frames/numbers.ts'
import { count, send } from '../frames/send.ts'
import { type OwnAnswer, own } from '../threads/own.ts'
import type { TalkEntry } from '../types/chats.ts'
import type { TrustedPhone } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { type PartTold, partOf } from './part-of.ts'

interface PhoneRequest {
  /** The phone’s own, by which it knows the answer. */
  id: string
  method: string
  path: string
  body?: unknown
}

/** Only there to read a path against. */
const PLACE = 'http://phone.invalid'

/** An id goes back with the answer, which must fit the link. */
const ID_MOST = 1_000

const TOO_BIG = 'That is too much for this device to show. Open it on your computer.'

/**
 * Answers a phone’s request as the engine’s own door answers that phone. Only the routes for phones
 * are there for it, under exactly the path that the door will read.
 */
export async function answerPhone(n: FeatureState, phone: TrustedPhone, asked: unknown) {
  const request = requestOf(asked)
  if (!request) return count(n, 'request')
  const { method, path, body } = request
  const allowed = isPlain(path) && isPhoneRoute(method, path)
  const part = method === 'POST' && path === '/tessary/uploads' ? partOf(n, body) : undefined
  n.on.tell({ ...talkOf(request, allowed, part), from: phone.id, to: ['mac'] })

  const ownAnswer = allowed
    ? await answerRequest(n, phone, request)
    : { status: 404, body: { error: 'no such route' } }
  // It may have been taken off the list while the route worked.
  if (!phonesOf(n).some(({ id }) => id === phone.id)) return
  const response = { id: request.id, status: ownAnswer.status, body: ownAnswer.body ?? null }
  if (send(n, phone, 'response', response) === undefined) return
  const goesOn = part && !part.last && ownAnswer.status === 200
  if (!goesOn) n.on.tell({ kind: 'response', from: 'mac', to: [phone.id] })
}

function requestOf(asked: unknown): PhoneRequest | undefined {
  if (!isRecord(asked)) return undefined
  const { id, method, path, body } = asked
  if (typeof id !== 'string' || typeof method !== 'string' || typeof path !== 'string') {
    return undefined
  }
  if (id.length > ID_MOST) return undefined
  return { id, method: method.toUpperCase(), path, body }
}

/** Whether a path means what it says: no other address, no "..", nothing that is read away. */
function isPlain(path: string): boolean {
  const url = URL.parse(path, PLACE)
  return url?.origin === PLACE && url.pathname + url.search === path
}

async function answerRequest(
  n: FeatureState,
  phone: TrustedPhone,
  { method, path, body }: PhoneRequest,
): Promise<OwnAnswer> {
  if (!n.app) return { status: 503, body: { error: 'the engine isn’t ready' } }
  const caller = { origin: 'device', device: { id: phone.id, name: phone.name } } as const
  // What a press on Start starts is this computer’s to say.
  const input = pressOfRoute(method, path)?.name === START ? {} : (body ?? {})
  const route = `${method} ${path.split('?', 1)[0]}`
  try {
    // The phone sends again what came shortly before a crash: what acts must not act twice.
    if (method !== 'GET') saveNumbers(n)
    const ownAnswer = await own(n, caller, method, path, method === 'GET' ? undefined : input)
    const size = Buffer.byteLength(JSON.stringify(ownAnswer.body ?? null))
    if (size <= ANSWER_BYTES) return ownAnswer
    log(n, `an answer was too big for the link (${route})`)
    return { status: 413, body: { error: TOO_BIG } }
  } catch (error) {
    log(n, `a request from the phone failed (${route})`, error)
    return { status: 500, body: { error: 'something went wrong on the Mac' } }
  }
}

/** What the request is called among the latest talk. */
function talkOf(
  { method, path }: PhoneRequest,
  allowed: boolean,
  part: PartTold | undefined,
): Pick<TalkEntry, 'kind' | 'thread' | 'part' | 'of' | 'asked'> {
  if (part) {
    const { last, ...numbers } = part
    return { kind: last ? 'upload-done' : 'upload-part', ...numbers }
  }
  const [isTurn, thread] = /^\/tessary\/threads(?:\/([^/?#]+)\/say)?$/.exec(path) ?? []
  if (method === 'POST' && isTurn) {
    return { kind: 'turn', ...(thread && { thread: decodePart(thread) }) }
  }
  const question = allowed ? askedOf(method, path) : undefined
  return { kind: 'request', ...(question && { asked: question }) }
}

function decodePart(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}
