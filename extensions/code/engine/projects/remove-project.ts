import { notHereYet } from '../not-here-yet.ts'

/** For good, with its sessions and worktrees; the folder stays. */
export async function removeProject(_id: string): Promise<void> {
  return notHereYet('removeProject')
}
