import { notBuilt } from '../../state/not-built.ts'

/** Notes uploads that are no longer needed; they are deleted as soon as their bucket answers. */
export function queueDeletes(keys: readonly string[], project: string): void {
  notBuilt('deleting uploads', keys, project)
}

/** Deletes what was noted, of one project or of all. */
export async function drainPending(project?: string): Promise<{ deleted: number; failed: number }> {
  return notBuilt('deleting uploads', project)
}

/** Drains now, without being waited for, and every hour. */
export function startUploadSweep() {}
