/*
 * Turns a connection’s offer into a run for an existing row, a new row, or a run that stands
 * without a row. All three get their run from `runOf`, so the same rules decide whether it is
 * free, part of a plan or paid. What an offer leaves unsaid is filled in from its provider, its
 * connection and the plain wording for its section.
 */
import { exampleFor, tokenPrice } from '../facts/prices.ts'
import { runId } from '../facts/run-id.ts'
import type { Section } from '../facts/sections.ts'
import type { Makes, ModelFacts, PriceUnit } from '../facts/types.ts'
import { withoutStop } from '../facts/words.ts'
import type { Connection, Offer, ProviderDef } from '../providers/types.ts'
import { PICK_SEEDS } from './seeds.ts'
import type { LibraryRow, ModelRun, ProviderRun } from './types.ts'

/** What a model of each section is said to do, what it makes, and what a free run counts by. */
const PLAIN: Readonly<Record<Section, { line: string; makes: Makes; per: PriceUnit }>> = {
  text: { line: 'Answers, from words.', makes: 'words', per: 'message' },
  image: { line: 'Makes pictures.', makes: 'pictures', per: 'image' },
  video: { line: 'Makes clips.', makes: 'video', per: 'second' },
  '3d': { line: 'Makes 3D models.', makes: 'model', per: 'model' },
  sound: { line: 'Makes sound.', makes: 'sound', per: 'song' },
  decision: { line: 'Picks, says yes or no, and scores.', makes: 'choice', per: 'question' },
}

/** A connection’s way to run a row’s model, by its offer of it. */
export function runOf(
  offer: Offer,
  row: { section: Section; ref: LibraryRow['ref'] },
  conn: Connection,
  def: ProviderDef | undefined,
  at: number,
): ProviderRun {
  const run = { provider: conn.id, model: offer.id }
  // Being free is asked first, so it outweighs both the provider’s tier and a price in the offer.
  // Only the unit is still taken from the offer, then from the row, then from the section.
  if (conn.free) {
    const per = offer.price?.per ?? row.ref.price?.per ?? PLAIN[row.section].per
    return { ...run, price: { usd: 0, per }, tokens: { in: 0, out: 0 }, tier: 'free', at }
  }
  if (def?.tier === 'subscription') return { ...run, price: null, tier: 'subscription', at }

  // A maker’s own service lists no prices: its models cost there what they are listed at.
  const tokens = offer.tokens ?? (!offer.price && def?.maker ? row.ref.tokens : undefined)
  // The offer’s own price wins over one worked out from tokens. With neither, the price is null
  // and the run is still made.
  const price = offer.price ?? (tokens && tokenPrice(row.section, tokens)) ?? null
  return { ...run, price, ...(tokens && { tokens }), tier: 'paid', at }
}

/** The row of a model that the library has no seed of. */
export function offeredRow(
  offer: Offer,
  conn: Connection,
  def: ProviderDef | undefined,
  at: number,
): LibraryRow {
  const id = offeredId(offer, conn, def)
  const facts = offeredFacts(offer, conn, def)
  // The offer’s price and tokens stay with the row as its reference, for later runs whose offers
  // name none.
  const ref = { price: offer.price, ...(offer.tokens && { tokens: offer.tokens }) }
  const run = runOf(offer, { section: facts.section, ref }, conn, def, at)
  // An id among the shipped picks makes the row a pick, so removing it later marks it instead of
  // deleting it.
  return { id, facts, pick: PICK_SEEDS.has(id), runs: [run], ref, at }
}

/** An offer that the library lacks, as a run under the connection’s own name for it. */
export function offeredRun(offer: Offer, conn: Connection, def: ProviderDef | undefined): ModelRun {
  const facts = offeredFacts(offer, conn, def)
  // With no row there is no reference to fall back on: a paid offer with neither price nor tokens
  // gets a null price, even from a maker’s own service. The time is 0 because nothing is stored.
  const runner = runOf(offer, { section: facts.section, ref: { price: null } }, conn, def, 0)
  const { price, tokens, tier } = runner
  return {
    ...facts,
    id: runId(conn.id, offer.id),
    model: offer.id,
    pick: false,
    runs: [runner],
    providers: [conn.id],
    provider: conn.id,
    kind: conn.provider,
    providerName: conn.name,
    mark: def?.logo ?? 'generic',
    runner,
    tier,
    price,
    ...(tokens && { tokens }),
    gone: false,
    at: 0,
  }
}

/**
 * The section is settled first, since the line, what the model makes and the fields for text
 * depend on it. The offer’s own facts are spread last and win: with only `best` given as “All”,
 * the line is still “Answers, from words.”
 */
function offeredFacts(offer: Offer, conn: Connection, def: ProviderDef | undefined): ModelFacts {
  const section = offer.facts?.section ?? offer.section
  const line = offer.worth ?? PLAIN[section].line
  return {
    name: offer.name,
    section,
    maker: offer.maker ?? { id: conn.provider, name: conn.name },
    logo: offer.logo ?? def?.logo ?? 'generic',
    line,
    best: withoutStop(line),
    about: '',
    takes: offer.takes ?? ['words'],
    makes: offer.makes ?? [PLAIN[section].makes],
    example: exampleFor(offer.price),
    defaultIn: [],
    ...(section === 'text' && { efforts: [], tools: true, structured: false }),
    ...offer.facts,
  }
}

/**
 * The first rule that fits decides. An offer known to be a library model takes that id, so that
 * several connections share one row.
 */
function offeredId(offer: Offer, conn: Connection, def: ProviderDef | undefined) {
  if (offer.same) return offer.same
  const asListed = conn.provider === 'openrouter' && offer.facts
  if (asListed || conn.provider === 'huggingface') return offer.id
  if (def?.maker) return `${def.maker}/${offer.id}`
  // An address is named by its connection, so that two servers that both offer “big” get separate
  // rows.
  if (def?.kind === 'address') return `${conn.id}/${offer.id}`
  // With a path the name is used: id f, named File, from LM Studio becomes lm-studio/File.
  return `${conn.provider}/${offer.path ? offer.name : offer.id}`
}
