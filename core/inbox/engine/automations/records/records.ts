import { z } from 'zod'
import { missing } from '#packages/contracts'
import type { Files } from '#packages/store'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'

const RECORD = 'automation.json'

const WHEN = z.object({
  origin: z.string(),
  kind: z.string(),
  filters: z.record(z.string(), z.string()).catch({}),
})

/** The folder is the person’s, so any of it may have been written by hand. */
const AUTOMATION = z.looseObject({
  id: z.string().min(1),
  name: z.string().catch(''),
  title: z.string().min(1).catch('An automation'),
  about: z.string().catch(''),
  made: z.number().catch(0),
  trigger: z
    .looseObject({ event: WHEN.optional(), events: z.array(WHEN).optional() })
    .nullable()
    .catch(null),
  approved: z.number().nullable().catch(null),
  values: z.record(z.string(), z.unknown()).catch({}),
  paused: z.boolean().catch(true),
  changes: z.number().catch(0),
  session: z.string().optional().catch(undefined),
  since: z.number().optional().catch(undefined),
  approvedAt: z.number().optional().catch(undefined),
  trashed: z.number().optional().catch(undefined),
})

/** Every automation, the first made first. */
export function recordsOf(): InboxAutomation[] {
  const records = folders()
    .list()
    .flatMap(({ name, dir }) => (dir ? (readRecord(name) ?? []) : []))
  // A folder that was copied by hand holds the same automation once more.
  const copiesFirst = records.sort((one, other) => Number(one.original) - Number(other.original))
  const byId = new Map(copiesFirst.map(({ record }) => [record.id, record]))
  return [...byId.values()].sort((one, other) => one.made - other.made)
}

/** Throws 404. */
export function findRecord(id: string): InboxAutomation {
  const record = recordsOf().find((each) => each.id === id)
  if (!record) throw missing('There is no such automation.', 'Open Inbox again to see yours.')
  return record
}

export function isThere(id: string): boolean {
  return recordsOf().some((record) => record.id === id)
}

export function putRecord(record: InboxAutomation): InboxAutomation {
  folderOf(record).writeJson(RECORD, record)
  return record
}

export function folderOf({ name }: Pick<InboxAutomation, 'name'>): Files {
  return folders().at(name)
}

/** Undefined for a home in memory, whose automations lie in no folder. */
export function diskFolderOf(automation: Pick<InboxAutomation, 'name'>): string | undefined {
  return inbox().memory ? undefined : folderOf(automation).root
}

export function folders(): Files {
  return inbox().files.own('automations')
}

function readRecord(folder: string) {
  const read = AUTOMATION.safeParse(folders().at(folder).readJson(RECORD))
  if (!read.success) return undefined
  const record = { ...read.data, name: folder } as unknown as InboxAutomation
  return { record, original: read.data.name === folder }
}
