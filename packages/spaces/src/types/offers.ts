/*
 * What connectors and apps can put in a space. A kind of source is written "<owner>.<item>". A
 * template is a field’s name, or text with "{field}", "{field:day}" and "[optional parts]".
 */

/** How a list function’s answer becomes rows to pick from; `when` and `private` name fields. */
export interface RowTemplate {
  address: string
  title?: string
  line?: string[]
  /** Holds a time or a date. */
  when?: string
  tag?: string
  private?: string
  email?: string
  group?: string
}

/** One thing that an app or connector can put in a space. */
export interface SpaceOffer {
  item: string
  /** A service within the offerer, which then owns the kind: Gmail within Google. */
  of?: { id: string; name: string; logo: string }
  /** The menu’s entry. */
  label: string
  chip?: string
  noun?: [one: string, many: string]
  many?: string
  pick: 'list' | 'search' | 'link' | 'files' | 'typed' | 'things'
  /** The function that lists what can be picked. */
  list?: string
  listInput?: Record<string, unknown>
  row?: RowTemplate
  /** A second field of the picker; `input` is the list function’s name for it. */
  other?: { input: string; label: string; placeholder: string }
  /** The function that reads one source. */
  reads?: string
  /** Its input, with "$address" where the source’s address goes. */
  input?: Record<string, unknown>
  /** The template of one line, for a read that answers with a list. */
  text?: string
  /** A pattern for the links of this kind, whatever their case. */
  link?: string
  /** The address kept of such a link, by the pattern’s groups: "{1}/{2}". */
  linkAddress?: string
  /** Put before a typed address that lacks it. */
  prefix?: string
  /** A folder of this computer is walked where it is. */
  walk?: boolean
  /** A new source’s title, with "{address}". */
  title?: string
  /** What a space gets from it, in words. */
  card?: string
  /** How to write one, as an example. */
  typed?: string
  hint?: string
  /** It finds people. */
  same?: 'person'
  /** With pick "things": what a space claims. */
  thing?: { app: string; kinds: string[] }
  /** Shown, but can’t be added yet. */
  soon?: boolean
}

export interface Offerer {
  id: string
  name: string
  /** A logo id. */
  logo: string
  where: 'service' | 'always' | 'app'
  /** Of a service: its offers work with no account connected. */
  open?: boolean
  /** The connected accounts’ ids. */
  accounts?(): string[]
  /** Whose account it is, in words; the first one unless named. */
  who?(account?: string): string | undefined
  offers: SpaceOffer[]
}

export interface FoundOffer {
  kind: string
  by: Offerer
  offer: SpaceOffer
}

/** One row to pick from. */
export interface OfferRow {
  address: string
  title: string
  line: string
  when?: number | string
  tag?: string
  private?: true
  email?: string
  group?: string
}

/** What can be put in a space, by who offers it. One for each engine. */
export interface OffersRegistry {
  /** The same id again replaces what it declared before, in its place. */
  declare(offerer: Offerer): void
  /** Declares it unless its id is declared already. */
  fallback(offerer: Offerer): void
  list(): Offerer[]
  find(kind: string): FoundOffer | undefined
  /** The account that a source of this kind is read through; undefined where none is needed. */
  accountFor(kind: string, named?: string): string | undefined
  /** Whose account it is, in words; the first one unless named. Never throws. */
  whoOf(offerer: Offerer, account?: string): string | undefined
  /** `connected`: the ids of the connected connectors. */
  usable(offerer: Offerer, connected: string[]): boolean
  /** The kinds that can be added now. */
  kinds(connected: string[]): string[]
  /** The offer whose pattern says most of a link. */
  byLink(link: string): (FoundOffer & { address: string }) | undefined
  clear(): void
}
