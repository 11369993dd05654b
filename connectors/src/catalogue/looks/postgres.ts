import { messageOf } from '#packages/contracts'
import { Offline, Refused } from '#packages/engine'
import { counted, type Look } from './look.ts'

const WHO = 'select current_user as "user", current_database() as "database"'
const TABLES = `select count(*)::int as n from information_schema.tables
  where table_schema not in ('pg_catalog', 'information_schema')`
// By number: asking by name is refused for a table in a schema that the user may not enter.
const CHANGEABLE = `select count(*)::int as n from pg_class
  where relkind in ('r', 'p', 'v', 'f')
  and relnamespace not in ('pg_catalog'::regnamespace, 'information_schema'::regnamespace)
  and has_table_privilege(oid, 'INSERT, UPDATE, DELETE')`

/** The key is a connection link: who it lets in, and what that user could read and change. */
export const postgres: Look = async ({ token = '' }, { sql }) => {
  if (!sql) throw new Offline('no way to ask a database')
  try {
    const [who] = await sql(token, WHO)
    const [tables] = await sql(token, TABLES)
    const [changeable] = await sql(token, CHANGEABLE)
    const line = `We can see ${counted(Number(tables?.n ?? 0), 'table')}.`
    const writes = Number(changeable?.n ?? 0)
    const warning = ` It could also change ${counted(writes, 'table')}: a read-only user is safer.`
    return {
      ok: true,
      who: `${who?.user} on ${who?.database}`,
      seen: writes ? line + warning : line,
    }
  } catch (error) {
    if (isLoginRefusal(error)) throw new Refused(messageOf(error))
    return { ok: false, error: 'offline', said: 'The database didn’t answer.' }
  }
}

/** A server that wasn’t reached refuses nothing, whatever its name is. */
function isLoginRefusal(error: unknown) {
  const code = error instanceof Error ? String(Reflect.get(error, 'code') ?? '') : ''
  if (/^(?:E[A-Z]{2}|CONN)/.test(code)) return false
  return /password|auth|role|denied/i.test(messageOf(error))
}
