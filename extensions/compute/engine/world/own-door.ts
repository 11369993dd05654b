import { isRecord, parseJson, TessaryError } from '#packages/contracts'
import { type Door, ownCall, PRESS, perEngine } from '#packages/engine'

/** This engine’s own door, once Compute has its routes. */
export const ownDoor = perEngine((): { door?: Door } => ({}))

/** Asks one of this engine’s own routes, as a press of the person. */
export async function askOwn(
  method: 'GET' | 'POST',
  path: string,
  body?: object,
): Promise<Record<string, unknown>> {
  const { door } = ownDoor()
  if (!door) throw new TessaryError('The Tessary isn’t started on this device.', { status: 503 })
  const sent = body && { body: JSON.stringify(body) }
  const answer = await door.request(path, { method, ...sent }, ownCall(PRESS))
  const json = parseJson(await answer.text())
  if (answer.ok && isRecord(json)) return json
  const { error, fix, detail } = isRecord(json) ? json : {}
  throw new TessaryError(textOf(error) ?? `${method} ${path}: ${answer.status}`, {
    fix: textOf(fix),
    detail: textOf(detail),
    status: answer.ok ? 502 : answer.status,
  })
}

function textOf(value: unknown) {
  return typeof value === 'string' && value ? value : undefined
}
