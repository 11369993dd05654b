/*
 * Why calls don’t reach a model, as everyone who refuses one says it. What to do about it depends
 * on who asks, and is said there.
 */

/** `ways` names each run as in "through OpenRouter and on Anthropic". */
export function sayWhich(name: string, ways: string) {
  return `Say which provider: ${name} runs ${ways}.`
}

/** `why` goes on from the company’s name: "isn’t connected". */
export function notAvailable(name: string, company: string, why?: string) {
  return `${name} isn’t available on ${company}${why ? `: ${company} ${why}` : ''}.`
}

export function nothingRuns(name: string) {
  return `Nothing runs ${name} now.`
}
