import { notBuilt } from '../../not-built.ts'
import type { FileBacklog, LabAutomation } from '../../types/automations.ts'

/** Turns it on for what comes next, with `backlog` for what is there already too. Throws 400. */
export async function setOn(
  id: string,
  on: boolean,
  { backlog = false }: { backlog?: boolean } = {},
): Promise<LabAutomation> {
  return notBuilt('turning an automation on', id, on, backlog)
}

export async function backlogOf(id: string): Promise<FileBacklog> {
  return notBuilt('the files that an automation would act on', id)
}
