import { badInput, blocked } from '#packages/contracts'

export const KNOCK_SAYS = {
  friend: (handle: string) =>
    badInput(`@${handle} is your friend already: there is nothing to knock for.`),
  line: () => badInput('Write a line, so that they know who knocks.'),
  gone: () => blocked('This link knocks no more.', 'Ask them for a new one.'),
}
