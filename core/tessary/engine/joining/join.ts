import { isRecord, readHandle, TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { call, type RelayAnswer, unexpected } from '../device/call.ts'
import { personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import { rootLink } from '../list/change.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { adoptClaim, adoptOwn } from './adopt-own.ts'
import { rememberClaim } from './claims.ts'
import { takeHandle } from './take-handle.ts'
import { checkNoHandle, handleTyped } from './typed-handle.ts'

const { computer } = platformWords()

const TAKEN = 'that handle is taken'

/** Claims a free handle for this home. */
export async function join(n: FeatureState, typed: string): Promise<void> {
  if (isOurs(n, typed)) return
  checkNoHandle(n)
  const handle = handleTyped(typed)
  const link = await rootLink(n, handle)
  rememberClaim(n, handle)
  const answer = await call(n, 'POST', '/people', { handle, link }, { signed: true })
  if (answer.status === 409) return adoptOrFail(n, handle, answer)
  if (answer.status === 400) {
    throw new TessaryError(errorIn(answer) ?? 'The server didn’t take that handle.', {
      status: 400,
    })
  }
  if (answer.status !== 201) throw unexpected('POST /people', answer)
  takeHandle(n, handle, [link])
  log(n, `joined as @${handle}`)
  reconcile(n)
  changed(n)
}

/** The relay may have given this device a handle in an answer that was lost. */
async function adoptOrFail(n: FeatureState, handle: string, answer: RelayAnswer) {
  if (await adoptOwn(n, handle)) return
  const isTaken = errorIn(answer) === TAKEN
  if (!isTaken) await adoptClaim(n, handle)
  // Another press may have been quicker, too.
  if (isOurs(n, handle)) return
  checkNoHandle(n)
  if (isTaken) {
    throw new TessaryError(`@${handle} is taken.`, { fix: 'Pick another handle.', status: 409 })
  }
  throw new TessaryError(`The Tessary already knows this ${computer}.`, {
    detail: errorIn(answer),
    status: 409,
  })
}

function isOurs(n: FeatureState, typed: string): boolean {
  const handle = personOf(n)?.handle
  return handle !== undefined && handle === readHandle(typed)
}

function errorIn({ body }: RelayAnswer): string | undefined {
  return isRecord(body) && typeof body.error === 'string' ? body.error : undefined
}
