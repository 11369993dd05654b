import type { Manifest, ManifestFunction } from '#packages/extension-sdk/src/types.ts'
import { nameProblem } from '#packages/functions'
import { glyphProblem } from './glyph.ts'
import { storageProblem } from './storage-problem.ts'
import { listOf, recordOf, textOf } from './values.ts'

/*
 * What an installed extension may not be, hold or ask for. Every line is a clause that callers
 * set into a sentence, and only the first that applies is told.
 */

/**
 * Ids that no installed extension may take, though no app has them. Programs that the Tessary runs
 * lie in folders of the cache whose names begin with one of the last three.
 */
export const KEPT_IDS = [
  ...['tessary', 'kit', 'installed', 'connectors', 'agent', 'engine'],
  ...['python', 'uv', 'npm'],
]

/** All but "spends". */
const EFFECTS = ['reads', 'makes', 'changes', 'deletes', 'sends', 'runs']

const IDENTITY = ['id', 'name', 'logo', 'what', 'group', 'rail']
const ROUTE = /^(GET|POST) \/[a-z0-9/_-]*$/i

/** In words, whose an id is; undefined for a free one. */
export type WhoseId = (id: string) => string | undefined

/**
 * Why a folder that declares this can’t be switched on; undefined when it can. `id` is the
 * folder’s name.
 */
export function refusal(id: string, manifest: Manifest, whose: WhoseId): string | undefined {
  const { identity, storage, functions, offers } = manifest
  const problem =
    identityProblem(id, identity ?? {}, whose) ??
    storageProblem(id, textOf(identity?.name), storage) ??
    engineProblem(manifest.engine)
  if (problem) return problem

  const names = new Set<string>()
  for (const row of functions) {
    const problem = functionProblem(id, row, names)
    if (problem) return problem
    names.add(row.name)
  }
  for (const offer of listOf(offers)) {
    const problem = offerProblem(recordOf(offer), names)
    if (problem) return problem
  }
  return undefined
}

function identityProblem(id: string, identity: Record<string, unknown>, whose: WhoseId) {
  if (identity.id !== id) {
    return `its extension.ts says its id is “${textOf(identity.id)}”, not the folder’s name “${id}”`
  }
  if (!/^[a-z][a-z0-9]*$/.test(id)) return `its id “${id}” is not lower letters and digits`
  const clash = takenLine(id, whose)
  if (clash) return clash

  const missing = ['name', 'logo', 'what', 'group'].find((key) => {
    const value = identity[key]
    return typeof value !== 'string' || !value.trim()
  })
  if (missing) return `its extension.ts has no ${missing}`

  const { rail } = identity
  if (rail === 'fixed') {
    return 'it asks to be always on the rail; one you install can be pinned, never fixed'
  }
  if (rail !== 'pinnable' && rail !== 'hidden') return `its rail is “${textOf(rail)}”`
  const more = Object.keys(identity).find((key) => !IDENTITY.includes(key))
  if (more !== undefined) {
    return `its extension.ts holds “${more}”; it holds who it is and nothing else`
  }
  const badLogo = glyphProblem(textOf(identity.logo))
  if (badLogo) return badLogo
  const name = textOf(identity.name)
  // Whom the person takes it for, they trust.
  const namesake = whose(idLike(name))
  return namesake && `“${name}” is the name of ${namesake}`
}

/** Why it can’t have its id; undefined when it can. */
export function takenLine(id: string, whose: WhoseId): string | undefined {
  const owner = whose(id)
  return owner && `“${id}” is the id of ${owner}`
}

/** “The Tessary” as "tessary". */
function idLike(name: string) {
  return name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/^\s*the\b|[^a-z0-9]/g, '')
}

function engineProblem(engine: Manifest['engine']) {
  const [other] = engine?.others ?? []
  if (other !== undefined) {
    return `its engine declares “${other}”; it may declare network, start, stop and routes`
  }
  const route = engine?.routes.find((key) => !ROUTE.test(key) || key.includes('..'))
  return route === undefined ? undefined : `its route “${route}” is not GET or POST and a path`
}

function functionProblem(id: string, row: ManifestFunction, before: Set<string>) {
  const { file, name, tier, effect } = row
  const wrongName = nameProblem(name, { id })
  if (wrongName) return `${file}: ${wrongName}`
  if (before.has(name)) return `${file}: ${name} is declared twice`
  if (tier !== 'read' && tier !== 'action') {
    return `${name} is of the “${tier}” tier; one you install has reads and actions only`
  }
  if (!row.says.trim()) return `${name} doesn’t say what it does`
  if (effect.includes('spends')) return `${name} spends; an extension you install can’t spend money`
  if (!effect.length || effect.some((word) => !EFFECTS.includes(word))) {
    return `${name}'s effects are not of ${EFFECTS.join(', ')}`
  }
  if (tier === 'read' && effect.some((word) => word !== 'reads')) {
    return `${name} is a read that ${effect.join(' and ')}`
  }
  if (row.input?.type !== 'object') return `${name}'s input is not an object of fields`
  return undefined
}

function offerProblem(offer: Record<string, unknown>, functions: Set<string>) {
  const item = textOf(offer.item)
  const pick = textOf(offer.pick)
  if (!['list', 'search', 'link', 'typed'].includes(pick)) {
    return `its offer “${item}” is picked as “${pick}”; one you install offers a list, a search, a link or typed words`
  }
  const other = [offer.list, offer.reads].find(
    (name) => isSet(name) && !functions.has(textOf(name)),
  )
  if (other !== undefined) {
    return `its offer “${item}” reads ${textOf(other)}, which is not one of its functions`
  }
  if ([offer.of, offer.walk, offer.thing].some(isSet)) {
    return `its offer “${item}” reaches past its own functions`
  }
  return undefined
}

function isSet(value: unknown) {
  return value !== undefined && value !== null
}
