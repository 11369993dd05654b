import { perEngine } from '#packages/engine'
import type { Gate } from '#packages/programs'
import { notBuilt } from '../../not-built.ts'
import type { LabAutomation } from '../../types/automations.ts'

/** What the gate arms and disarms. The clocks ask the gate, so their start fills this in. */
export const clocks = perEngine(
  (): Record<'arm' | 'disarm', (record: LabAutomation) => void> => ({
    arm() {},
    disarm() {},
  }),
)

/** Lets an automation act only as the person approved it. */
export function gate(): Gate<LabAutomation> {
  return notBuilt('the automations’ gate')
}

/** Approved as it is, and not paused. */
export function isOn(record: LabAutomation): boolean {
  return notBuilt('whether an automation is on', record)
}
