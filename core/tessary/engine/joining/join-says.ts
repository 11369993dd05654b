/** Why a joining ended: each follows a lead-in such as “The link didn’t sign this Mac in:”. */
export const JOIN_SAYS = {
  handle: (theirs: string, mine: string) => `it was pasted on a Mac of @${theirs}, not @${mine}.`,
  purpose: 'that pairing isn’t for adding a device.',
  notOnList: (handle: string) => `the Mac it was pasted on isn’t on @${handle}’s list.`,
  list: 'the list of devices it was handed doesn’t hold together.',
  notMe: 'this Mac isn’t on the list it was handed.',
  notThem: 'the Mac it was pasted on didn’t sign it on.',
  refused: (name: string) => `${name} said Not this one, or its pairing ended.`,
  ended: 'the pairing ended on the Mac it was pasted on.',
  expired: 'it ran out: a pasted link works for five minutes.',
  known: 'the Tessary knows this Mac already.',
  unknown:
    'the server has no pairing for the join this machine was given: it ended, or it was made for another.',
  used: 'the join this machine was given was used already.',
  notFrom: 'the pairing isn’t the one the device that made the join started.',
  linkEnded: 'the link was ended on the computer that made it.',
  linkExpired: 'it ran out: a link works for five minutes.',
}
