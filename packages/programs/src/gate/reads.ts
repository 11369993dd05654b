import { perEngine } from '#packages/engine'
import type { Files } from '#packages/store'
import { type WorkingFiles, workingFiles, workingStamp } from '#packages/workflow'
import { hashOf } from '../folder/hash-of.ts'
import { filesOf, revisionOf, revisionStamp } from '../folder/revisions.ts'
import type { ProgramRevision } from '../types.ts'

/*
 * What looks read, by the record’s id: lists look at all automations again and again. The hash goes
 * over all bytes.
 */

const workings = perEngine(() => readOnce<{ files: WorkingFiles; hash: string }>())
const revisions = perEngine(() =>
  readOnce<{ revision: ProgramRevision; hash: string } | undefined>(),
)

export function readWorking(id: string, folder: Files) {
  return workings().read(id, workingStamp(folder), () => {
    const files = workingFiles(folder)
    return { files, hash: hashOf(files) }
  })
}

/** With the hash of what it holds, whatever it says itself. */
export function readRevision(id: string, folder: Files, number: number) {
  return revisions().read(id, revisionStamp(folder, number), () => {
    const revision = revisionOf(folder, number)
    return revision && { revision, hash: hashOf(filesOf(revision)) }
  })
}

export function forgetReads(id: string): void {
  workings().forget(id)
  revisions().forget(id)
}

/** Keeps what was read until its files have another stamp. */
function readOnce<Value>() {
  const byId = new Map<string, { stamp: string | undefined; value: Value }>()
  return {
    /** The stamp is taken before: what changes while it is read is read again. */
    read(id: string, stamp: string | undefined, read: () => Value): Value {
      const last = byId.get(id)
      if (last && stamp !== undefined && stamp === last.stamp) return last.value
      const value = read()
      byId.set(id, { stamp, value })
      return value
    },
    forget: (id: string) => byId.delete(id),
  }
}
