import { diskFiles } from '#packages/store'
import { inbox } from './bound.ts'

/** What a former organizer left in the Inbox’s own folder. */
const FILES = ['rules', 'trash', 'examples.json', 'containers.json', 'rules.json']
const TABLES = ['inbox_decisions', 'inbox_rules', 'inbox_examples']

const isOldKey = (key: string) =>
  ['examples', 'examplesOff', 'groups', 'groupsAway'].includes(key) ||
  /^(approved|caps|by):/.test(key)

/**
 * Clears up after the former organizer, once: its files and tables are the sign that this is still
 * to be done, so they go last, or with the rows that they told of.
 */
export function forgetOldFiles() {
  const { e, files, items, memory, reads, state } = inbox()
  if (memory) return
  const folder = diskFiles(files.own().root)
  const old = folder.list().filter(({ name }) => FILES.includes(name))

  let tables: string[] = []
  let unkept = 0
  items.batch(() => {
    tables = e.store.dropStray(TABLES)
    if (!old.length && !tables.length) return
    for (const row of items.all()) {
      const { shaped, about, ...item } = row as typeof row & { shaped?: unknown; about?: unknown }
      const isUnkept = item.kept && !item.raised && !reads.get(item.id)
      if (isUnkept) unkept++
      if (isUnkept) items.put({ ...item, kept: false, why: '', reasons: [] })
      else if (shaped !== undefined || about !== undefined) items.put(item)
    }
  })
  if (!old.length && !tables.length) return

  for (const key of Object.keys(state.all())) if (isOldKey(key)) state.del(key)
  for (const { name } of old) folder.remove(name)
  const names = [...old.map(({ name, dir }) => (dir ? `${name}/` : name)), ...tables].join(', ')
  const waiting = unkept ? `; ${unkept} messages an old look kept wait for the readers` : ''
  e.log(`inbox: the old rules are gone: ${names} deleted${waiting}`)
}
