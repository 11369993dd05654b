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

/** Neither done nor put aside. A snoozed one may still lie ahead. */
export const WAITS = "state in ('new', 'snoozed')"

export const NOT_MINE = "json_extract(json, '$.mine') is null"

export const LABEL = "json_extract(json, '$.fold.label')"

export const FOR_YOU = "json_extract(json, '$.foryou.by')"

export const OPENS_STORY = "json_extract(json, '$.opens') is not null"

/** From before the Inbox kept what messages carry. */
export const NO_ATTACHMENTS = "json_type(json, '$.attachments') is null"
