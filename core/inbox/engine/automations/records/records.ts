import { z } from 'zod'
import { missing } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { type DecidedParts, decidedParts } from '#packages/programs'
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
  onAt: z.number().optional().catch(undefined),
  passing: z.literal(true).optional().catch(undefined),
  approvedAt: z.number().optional().catch(undefined),
  trashed: z.number().optional().catch(undefined),
})

/** What the person decided, outside the folders, so that no file there can approve anything. */
export const decided: () => DecidedParts<InboxAutomation> = perEngine(() =>
  decidedParts<InboxAutomation>(inbox().state, {
    keyOf: (id) => `automation-approved:${id}`,
    also: ['name', 'since', 'onAt', 'passing'],
  }),
)

/** Every automation, the first made first. */
export function recordsOf(): InboxAutomation[] {
  const read = folders()
    .list()
    .flatMap(({ name, dir }) => (dir ? (readRecord(name) ?? []) : []))
  const byId = Map.groupBy(read, ({ record }) => record.id)
  return [...byId.values()].map(decidedRecord).sort((one, other) => one.made - other.made)
}

/** A folder that was copied by hand holds the same automation once more: one of them counts. */
function decidedRecord(copies: ReadRecord[]): InboxAutomation {
  const [first] = copies.sort((one, other) => Number(other.original) - Number(one.original))
  if (!first) throw new Error('no automation without a folder')
  const { name } = decided().of(first.record)
  const { record } = copies.find((copy) => copy.record.name === name) ?? first
  return { ...decided().of(record), name: record.name }
}

/** Undefined once it is gone. */
export function recordWith(id: string): InboxAutomation | undefined {
  return recordsOf().find((each) => each.id === id)
}

/** Throws 404. */
export function findRecord(id: string): InboxAutomation {
  const record = recordWith(id)
  if (!record) throw missing('There is no such automation.', 'Open Inbox again to see yours.')
  return record
}

export function isThere(id: string): boolean {
  return recordWith(id) !== undefined
}

export function putRecord(record: InboxAutomation): InboxAutomation {
  decided().keep(record)
  folderOf(record).writeJson(RECORD, record)
  return record
}

export function folderOf({ name }: Pick<InboxAutomation, 'name'>): Files {
  return folders().at(name)
}

export function folders(): Files {
  return inbox().files.own('automations')
}

interface ReadRecord {
  record: InboxAutomation
  /** Its folder is the one that it names. */
  original: boolean
}

function readRecord(folder: string): ReadRecord | undefined {
  const read = AUTOMATION.safeParse(folders().at(folder).readJson(RECORD))
  if (!read.success) return undefined
  const record = { ...read.data, name: folder } as unknown as InboxAutomation
  return { record, original: read.data.name === folder }
}
