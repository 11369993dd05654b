/*
 * The SQL by which items are found and sorted. Columns hold text, so a time, and whatever lies
 * deeper, is read from the row itself. Each has its index in the storage, which serves a query that
 * says the very same.
 */

export const AT = "json_extract(json, '$.at')"

export const NEWEST_FIRST = `${AT} desc, id desc`
export const OLDEST_FIRST = `${AT}, id`

/** Empty for a service without accounts. */
export const ACCOUNT = "coalesce(json_extract(json, '$.account'), '')"

/** Whose message it is, as conversations name people; the person’s own are 1. */
export const WHO = "coalesce(json_extract(json, '$.mine'), json_extract(json, '$.from.name'))"

const STATE = "json_extract(json, '$.state')"

/**
 * Neither done nor put aside. A snoozed one may still lie ahead. Said of the row itself, since SQLite
 * would take the column’s own index for it and then read and sort all that waits.
 */
export const WAITS = `${STATE} in ('new', 'snoozed')`

export const NOT_MINE = "json_extract(json, '$.mine') is null"

export const LABEL = "json_extract(json, '$.fold.label')"

export const FOR_YOU = "json_extract(json, '$.foryou.by')"

export const OPENS_STORY = "json_extract(json, '$.opens') is not null"

/** From before the Inbox kept what messages carry. */
export const NO_ATTACHMENTS = "json_type(json, '$.attachments') is null"

/** An item that was edited by hand may lack what every screen reads of all others. */
export const DAMAGED = ['service', 'thread', 'from.name', 'text', 'place']
  .map((field) => `json_type(json, '$.${field}') is not 'text'`)
  .join(' or ')

/** The same for what it carries, by an index of its own. None at all is fine. */
export const DAMAGED_ATTACHMENTS = "json_type(json, '$.attachments') != 'array'"

/** What lists need of all that waits. One index holds it, so that no message is read whole. */
export const LISTED = {
  at: AT,
  id: 'id',
  service: 'service',
  thread: 'thread',
  account: ACCOUNT,
  state: STATE,
  until: "json_extract(json, '$.until')",
  opened: "json_extract(json, '$.opened')",
  mine: "json_extract(json, '$.mine')",
  label: LABEL,
  section: "json_extract(json, '$.fold.section')",
  foryou: FOR_YOU,
}
