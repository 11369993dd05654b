import type { AutomationStore, WorkflowRecord, WorkflowRevision } from '../types.ts'

/** Keeps automations in memory, until an app keeps them in files. */
export function memoryAutomations(): AutomationStore {
  const records = new Map<string, WorkflowRecord>()
  const revisions = new Map<string, WorkflowRevision>()

  function live(space?: string): WorkflowRecord[] {
    return [...records.values()]
      .filter((record) => record.trashed === undefined)
      .filter((record) => space === undefined || record.space === space)
  }

  return {
    get: (id) => records.get(id),
    find: (space, name) => live(space).find((record) => record.name === name),
    list: (space) => live(space).sort((a, b) => byCode(a.space, b.space) || byCode(a.name, b.name)),
    all: () => [...records.values()],
    put(record) {
      records.set(record.id, structuredClone(record))
    },
    revision: ({ id }, number) => revisions.get(`${id}#${number}`),
    putRevision({ id }, revision) {
      revisions.set(`${id}#${revision.number}`, structuredClone(revision))
    },
    folder: () => undefined,
    clear() {
      records.clear()
      revisions.clear()
    },
  }
}

function byCode(one: string, other: string): number {
  return one < other ? -1 : Number(one > other)
}
