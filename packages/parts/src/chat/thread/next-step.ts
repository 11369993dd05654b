import { count } from '#packages/contracts'
import type { NextStep } from '../items.ts'

export function labelOfStep(step: NextStep): string {
  switch (step.act) {
    case 'connect':
      return `Connect ${step.name}`
    case 'reconnect':
      return step.account ? `Reconnect ${step.name} (${step.account})` : `Reconnect ${step.name}`
    case 'again':
      return 'Ask again'
    case 'spending':
      return 'See your spending'
    case 'helper':
      return step.state === 'signed_out' ? `Sign in to ${step.name}` : `Set up ${step.name}`
    case 'trash':
      return `Throw ${count(step.count, 'file')} away`
    case 'list':
      return `Show ${count(step.count, 'file')}`
    case 'suggest':
      return step.text
  }
}

/** Where a step is done that isn’t done in the thread. */
export function placeOfStep(step: NextStep): string | undefined {
  switch (step.act) {
    case 'connect':
    case 'reconnect':
      return `#/settings/accounts/${encodeURIComponent(step.service)}/connect`
    case 'spending':
      return '#/settings/spending'
    case 'helper':
      return `#/settings/accounts/add/${encodeURIComponent(step.helper)}`
    default:
      return undefined
  }
}
