import { notBuilt } from '../../state/not-built.ts'
import type { MonthMoney } from '../types/catalogue.ts'

/** This month’s spending, and what is left at OpenRouter. */
export async function monthMoney(): Promise<MonthMoney> {
  return notBuilt('the month’s money')
}
