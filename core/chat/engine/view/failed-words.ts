import { present } from '#packages/contracts'

/** What the engine says of a failure that it knows nothing of. */
const UNKNOWN = /^(something went wrong|the model could not answer)\.?$/i

/** Lines that say something to a person, though they may end in a service’s own words. */
const KNOWN = new RegExp(
  [
    'no money left',
    "didn[’']t answer",
    "can[’']t reach",
    "didn[’']t accept the key",
    "doesn[’']t have that model",
    'bigger than.*window',
    'refused the request',
    "isn[’']t connected",
    'not connected',
    'spending limit',
    'monthly limit',
    'is busy',
    'not ready yet',
    'No model is set up',
  ].join('|'),
  'is',
)

/** Why a turn broke, in plain words. */
export function failedWords(line = '', fix = ''): { line: string; fix?: string } {
  // What is written for people is a whole sentence; an error’s own words aren’t.
  const isForPeople = KNOWN.test(line) || (/[.!?]$/.test(line) && !UNKNOWN.test(line))
  if (!isForPeople) return { line: 'The model did not answer.' }
  return present({
    line: /^No model is set up/i.test(line) ? 'No model is set up.' : line,
    fix: fixWords(fix) || undefined,
  })
}

/** Ask again is what a chat offers, not try again. */
function fixWords(fix: string) {
  return fix
    .trim()
    .replace(/^(try|ask) again in a moment\.?$/i, '')
    .replace(/(,? then| and) try again\.?$/i, ', then ask again.')
    .replace(
      /This is a problem in the (app|Tessary), not your account\./i,
      'This is a problem on our side, not your account.',
    )
    .trim()
}
