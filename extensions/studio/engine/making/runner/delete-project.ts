import { notBuilt } from '../../state/not-built.ts'
import type { MakingProject } from '../types/records.ts'

/** Deletes it with all that nobody kept, once everything in it has stopped. */
export async function deleteProject(id: string): Promise<MakingProject> {
  return notBuilt('deleting projects', id)
}
