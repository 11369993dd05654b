import type { ConnectionView, ProviderMonth } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { SpendLine, UsagePage, UsageReads } from '../types.ts'

export function usageOf(_reads: UsageReads): UsagePage {
  return notHereYet('usageOf')
}

export function paidLine(_month: ProviderMonth, _view?: ConnectionView): SpendLine {
  return notHereYet('paidLine')
}
