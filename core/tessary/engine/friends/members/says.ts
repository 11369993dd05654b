import { badInput, missing, TessaryError } from '#packages/contracts'

/** What is said where two members of a group want to be friends. */
export const MEMBER_SAYS = {
  noGroup: () => missing('There is no such group.'),
  notMember: (handle: string) => badInput(`@${handle} isn’t another member of this group.`),
  yours: (handle: string) => notAllowed(`@${handle} is your friend already.`),
  noKey: (handle: string) =>
    notAllowed(`@${handle}’s devices aren’t known here yet, so nothing can be sent to them.`),
  title: (name: string) => `Be friends with ${name}?`,
  sub: (group: string) => `You are both in ${group}.`,
  line: (group: string, admin: string) =>
    `@${admin} vouched for them when they came into ${group}. With your yes, their keys are pinned as your own friend’s.`,
  no: 'Not now',
  yes: 'Be friends',
}

function notAllowed(line: string) {
  return new TessaryError(line, { status: 403 })
}
