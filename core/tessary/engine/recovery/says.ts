import { badInput, TessaryError } from '#packages/contracts'

/** Why a recovery file can’t be saved or used. */
export const RECOVERY_SAYS = {
  noPlace: () => badInput('Pick a place on this computer for your recovery file.'),
  noPhrase: () => badInput('Type a phrase to lock your recovery file with.'),
  notAFile: () => badInput('That isn’t a recovery file of The Tessary.'),
  phrase: () => new TessaryError('That phrase doesn’t open this recovery file.', { status: 403 }),
  notOn: (handle: string) =>
    new TessaryError(
      `This recovery file isn’t on @${handle}’s list any more: a newer one took its place, or it was removed.`,
      { status: 409 },
    ),
  newest: () =>
    badInput('That is your newest recovery file, which stays.', { fix: 'Pick the earlier one.' }),
  someone: (handle: string) =>
    new TessaryError(`This home is in the Tessary already, as @${handle}.`, { status: 403 }),
  away: 'The Tessary’s server didn’t take it.',
  notWritten: (detail: string) =>
    new TessaryError('Your recovery file couldn’t be written there.', {
      fix: 'Pick another place for it.',
      detail,
      status: 409,
    }),
  /** The list may have the new key or the old one. */
  unsure: (name: string) =>
    new TessaryError('The Tessary’s server didn’t say whether it took your new recovery file.', {
      fix: `Keep it (“${name}”) beside your earlier one, and save one again once you are online.`,
      status: 503,
    }),
}
