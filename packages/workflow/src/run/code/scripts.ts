/*
 * The scripts that `child.ts` evaluates, as text: they run where nothing of ours is. What they are
 * given stands in them as JSON text, and they give back what `Evaluated` tells.
 */

/**
 * Calls a program’s function. It takes what it needs of the language first, since that function
 * may change it. A thrown value’s message is read here too: it can be code that never ends.
 */
const COMPUTE = `(work, given) => {
  const { parse, stringify } = JSON
  const { isArray, prototype: listKind } = Array
  const { getPrototypeOf, values, prototype: recordKind } = Object
  const { isFinite } = Number
  // Node.js writes stacks itself. What it throws when there is no room for that leads out of here.
  delete Error.captureStackTrace
  const noStacks = { value: undefined, writable: false, configurable: false }
  Object.defineProperty(Error, 'stackTraceLimit', noStacks)

  const isPlain = (value, depth) => {
    if (depth > 100) return false
    if (value === null || typeof value === 'string' || typeof value === 'boolean') return true
    if (typeof value === 'number') return isFinite(value)
    if (typeof value !== 'object') return false
    const kind = getPrototypeOf(value)
    if (isArray(value)) return kind === listKind && arePlain(value, depth + 1)
    return (kind === recordKind || kind === null) && arePlain(values(value), depth + 1)
  }
  const arePlain = (all, depth) => {
    // Not with "every", which passes over the gaps of a list.
    for (let at = 0; at < all.length; at++) if (!isPlain(all[at], depth)) return false
    return true
  }

  try {
    const value = work(...parse(given))
    return isPlain(value, 0) ? 'plain:' + stringify(value) : 'not plain'
  } catch (error) {
    try {
      return 'threw:' + (error?.message ?? error)
    } catch {
      return 'threw:something without a message'
    }
  }
}`

/** Gives the groups of a pattern’s first match in a text, and those with a name; null for none. */
const MATCH = `(pattern, flags, text) => {
  const found = new RegExp(pattern, flags).exec(text)
  return 'plain:' + JSON.stringify(found && { groups: [...found], named: found.groups ?? {} })
}`

/** `source` is the function’s text, `args` its arguments as a JSON list. */
export function computeScript(source: string, args: string): string {
  return called(COMPUTE, `(${source}\n)`, JSON.stringify(args))
}

export function matchScript(pattern: string, flags: string, text: string): string {
  return called(MATCH, ...[pattern, flags, text].map((given) => JSON.stringify(given)))
}

function called(work: string, ...args: string[]): string {
  return `'use strict'; (${work})(${args.join(', ')})`
}
