import { type Card, isRecord, problemOf, TessaryError } from '#packages/contracts'
import type { Dispatch } from '#packages/functions'
import { isFolder, walk } from '../folders/walk.ts'
import { inputOf } from '../offers/input-of.ts'
import { textOf } from '../offers/text-of.ts'
import type { CallingRun, FoundOffer, ReadText, ReadTools, Source } from '../types.ts'
import { isLink, isPath, pathOf } from './addresses.ts'
import { titleOf } from './title-of.ts'

type Asked = Pick<Source, 'kind' | 'ref' | 'account' | 'strange'>

/** Reads one source into a title and a text; throws what the person is told when it can’t. */
export async function readSource(
  own: ReadTools,
  source: Asked,
  run?: CallingRun,
): Promise<ReadText> {
  const { kind } = source
  const tools = source.strange ? { ...own, dispatch: asStranger(own.dispatch) } : own
  const address = source.ref.trim()
  if (kind === 'thing') return readThing(tools, address)
  if (address === '') {
    const line = 'It waits for its account to be connected, and for you to pick it.'
    throw new TessaryError(line, { status: 409 })
  }

  const offer = tools.offers.find(kind)
  if (offer) return readOffered(tools, offer, { ...source, ref: address }, run)
  const title = titleOf(kind, address)
  if (isLink(address)) {
    const { data } = await call(tools, 'web.read', { link: address }, run)
    const read = textOf(
      undefined,
      isRecord(data) ? { title: data.title, text: data.text ?? '' } : {},
    )
    return { title: read.title ?? title, text: read.text }
  }
  if (isPath(address)) {
    if (await isFolder(pathOf(address))) return walk(pathOf(address))
    const { data, summary } = await call(tools, 'files.read', { file: address }, run)
    return { title, text: textOf(undefined, data, summary).text }
  }
  throw new TessaryError('Nothing here can read that kind of source any more.', {
    detail: `no offer for ${kind}`,
    status: 422,
  })
}

/**
 * Calls a function as Spaces; a failed card is thrown. What the call throws stays as it is: it tells
 * how long a service asks to wait.
 */
export async function call(
  { dispatch }: Pick<ReadTools, 'dispatch'>,
  name: string,
  input: Record<string, unknown>,
  run?: CallingRun,
): Promise<Card> {
  const caller = { origin: 'app', app: 'spaces', ...(run && { run: run.id }) } as const
  const card = await dispatch(name, input, caller)
  if (card.state !== 'failed') return card
  const { error, summary } = card
  throw new TessaryError(error?.line || summary || `${name} didn’t work.`, {
    detail: error?.detail,
    fix: error?.fix,
  })
}

/** As Spaces itself, a read would reach the person’s own network too. */
export function asStranger(dispatch: Dispatch): Dispatch {
  return (name, input, caller, extras) =>
    dispatch(name, input, { ...caller, origin: 'schedule' }, extras)
}

async function readThing({ thing: thingOf, readers }: ReadTools, id: string): Promise<ReadText> {
  const thing = thingOf(id)
  if (!thing) {
    throw new TessaryError('That isn’t there any more.', { detail: `no thing ${id}`, status: 404 })
  }
  const { title, kind, app } = thing
  const read = readers.get(app)
  if (!read) return { title, text: `${kind} “${title}”, in ${app}.` }
  try {
    return { title, text: await read(thing) }
  } catch (error) {
    throw new TessaryError(`“${title}” couldn’t be read.`, { detail: problemOf(error).line })
  }
}

async function readOffered(
  tools: ReadTools,
  { kind, offer }: FoundOffer,
  { ref: address, account }: Asked,
  run?: CallingRun,
): Promise<ReadText> {
  const { walk: walks, soon, reads, noun } = offer
  if (walks && isPath(address) && (await isFolder(pathOf(address)))) return walk(pathOf(address))
  if (soon || !reads) {
    const [, many = kind] = noun ?? []
    throw new TessaryError(`${many.charAt(0).toUpperCase()}${many.slice(1)} can’t be read yet.`, {
      detail: `${kind}: no read declared`,
      status: 422,
    })
  }
  const input = { ...inputOf(offer, address), ...(account && { account }) }
  const { data, summary } = await call(tools, reads, input, run)
  if (isPath(address) && isRecord(data) && data.kind === 'folder') return walk(pathOf(address))
  const { title = titleOf(kind, address, { offer }), text } = textOf(offer, data, summary)
  return { title, text }
}
