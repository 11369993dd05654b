import { RE2JS } from 're2js'
import { type FunctionDef, lineOf, type Tier, type WorkerWords } from '#packages/contracts'
import { nameProblem } from './names.ts'
import type { Registry } from './types.ts'

/** The tiers that models and people are offered; a `tool` only runs inside its own app. */
const OFFERED: Tier[] = ['action', 'read']

/**
 * The functions of one engine, by name, in the order registered. Every call looks here first,
 * so `get` is one map read; a wrong name and a search walk them all.
 */
export function registry(): Registry {
  const functions = new Map<string, FunctionDef>()
  const owners = new Map<string, string>()
  let explainer: WorkerWords | undefined

  function register(fn: FunctionDef, owner: string) {
    if (functions.has(fn.name)) {
      const by = `(by ${owners.get(fn.name)}, then by ${owner})`
      throw new Error(`function ${fn.name} is registered twice ${by}`)
    }
    functions.set(fn.name, fn)
    owners.set(fn.name, owner)
  }

  function list({ app, tier }: { app?: string; tier?: Tier[] } = {}) {
    return [...functions.values()].filter(
      (fn) => (app === undefined || fn.app === app) && (!tier || tier.includes(fn.tier)),
    )
  }

  function line(fn: FunctionDef) {
    if (!explainer) return lineOf(fn)
    try {
      return lineOf(fn, explainer)
    } catch {
      // The model catalogue may not be ready yet; the rest of the line is still worth having.
      return lineOf(fn)
    }
  }

  return {
    add(...added) {
      for (const fn of added) register(fn, fn.app)
    },
    addFrom(owner, ...added) {
      for (const { name } of added) {
        const problem = nameProblem(name, owner)
        if (problem) throw new Error(`${owner.id}: ${problem}`)
      }
      for (const fn of added) register(fn, owner.id)
    },
    remove(...names) {
      for (const name of names) {
        functions.delete(name)
        owners.delete(name)
      }
    },
    get: (name) => functions.get(name),
    owners: () => new Map(owners),
    list,
    lines: (tiers = OFFERED) => list({ tier: tiers }).map(line),
    lineOf: line,
    explain(words) {
      explainer = words
    },
    search: (pattern, tiers = OFFERED) => search(pattern, list({ tier: tiers })),
    near: (name) => near(name, [...functions.keys()]),
    clear() {
      functions.clear()
      owners.clear()
    },
  }
}

/** By a regular expression; when it finds nothing or is none, by words that all occur. */
function search(pattern: string, among: FunctionDef[]): FunctionDef[] {
  const expression = read(pattern)
  const matching = among.filter(
    (fn) => expression && (expression.test(fn.name) || expression.test(fn.says)),
  )
  if (matching.length) return matching

  const words = pattern.toLowerCase().split(/\s+/).filter(Boolean)
  return among.filter((fn) => {
    const text = `${fn.name} ${fn.says}`.toLowerCase()
    return words.every((word) => text.includes(word))
  })
}

/**
 * Models write these patterns, and they run on the one event loop: this flavour takes linear
 * time, where JavaScript’s own could backtrack without end.
 */
function read(pattern: string): RE2JS | undefined {
  try {
    return RE2JS.compile(pattern, RE2JS.CASE_INSENSITIVE)
  } catch {
    return undefined
  }
}

/** The registered name closest to a wrong one. */
function near(wrong: string, names: string[]): string | undefined {
  const name = wrong.toLowerCase()
  const [app = '', rest = ''] = name.split('.')
  const inApp = names.filter((known) => known.startsWith(`${app}.`))
  return (
    names.find((known) => known === name) ??
    (rest ? inApp.find((known) => known.includes(rest)) : undefined) ??
    inApp[0] ??
    (rest ? names.find((known) => known.endsWith(`.${rest}`)) : undefined)
  )
}
