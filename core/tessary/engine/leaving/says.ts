import { TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { deviceOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Why a device can’t leave, or its handle can’t be deleted. */
export const LEAVE_SAYS = {
  away(n: FeatureState, detail?: string) {
    const computer = computerWord(n)
    return new TessaryError(
      `This ${computer} is still on your list: the Tessary’s server didn’t take its leaving.`,
      { fix: 'Check that it is online, then press Leave again.', status: 502, detail },
    )
  },
  notLast: (handle: string) =>
    new TessaryError(
      `Another computer of yours is on @${handle}’s list, so @${handle} isn’t deleted from here.`,
      { status: 403 },
    ),
  notDeleted: (n: FeatureState, handle: string, detail?: string) =>
    new TessaryError(`@${handle} wasn’t deleted: the Tessary’s server didn’t take it.`, {
      fix: deleteAgain(n),
      status: 502,
      detail,
    }),
  untold: (n: FeatureState, handle: string) =>
    new TessaryError(
      `@${handle} wasn’t deleted: this ${computerWord(n)} isn’t connected to the Tessary, so your friends and groups can’t be told.`,
      { fix: deleteAgain(n), status: 503 },
    ),
}

function deleteAgain(n: FeatureState) {
  return `Check that this ${computerWord(n)} is online, then press Delete again.`
}

/** A Mac, unless the device says otherwise. */
function computerWord(n: FeatureState): string {
  return platformWords(deviceOf(n)?.system ?? 'mac').computer
}
