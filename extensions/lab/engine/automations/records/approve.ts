import { notBuilt } from '../../not-built.ts'
import type { ApprovalFacts, LabAutomation } from '../../types/automations.ts'

/** With the hash of what the person read; what changed since is refused with 409. */
export function approveAutomation(id: string, hash?: string): LabAutomation {
  return notBuilt('approving an automation', id, hash)
}

export function approvalFacts(id: string): ApprovalFacts {
  return notBuilt('what an approval says', id)
}
