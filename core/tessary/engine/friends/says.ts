import { badInput, blocked, missing, TessaryError } from '#packages/contracts'

/** Why a link that was pasted into Add a friend opens nothing. */
export const LINK_SAYS = {
  none: () => badInput('That isn’t an invite. Ask your friend to copy it again, whole.'),
  device: () => badInput('That link adds a device, never a friend. It goes in Add a device.'),
  server: (theirs: string, ours: string) =>
    badInput(`That link is for another Tessary server (${theirs}) than yours (${ours}).`),
  mine: () => badInput('That is your own link. Send it to a friend.'),
  friend: (handle: string) => badInput(`@${handle} is your friend already.`),
  former: (handle: string) =>
    blocked(
      `This isn’t the @${handle} whom you know: their keys are others.`,
      'Remove that friend first. Your chat with them goes too, or it would go on with somebody else.',
    ),
  nobody: (handle: string) => missing(`@${handle} isn’t anyone’s any more.`),
  list: (handle: string) =>
    badInput(`@${handle}’s list of devices doesn’t hold together, so nothing was opened.`),
  root: (handle: string) =>
    badInput(`@${handle} has another key than the one in this link. Ask them for a new one.`),
  left: (handle: string) => new TessaryError(`@${handle} left the Tessary.`, { status: 403 }),
}
