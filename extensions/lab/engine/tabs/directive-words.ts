import { IN_WINDOW, RULES } from '../../agent/directives.ts'
import type { SideState } from '../types/tabs.ts'

/** Where a side agent stands, and what it may call, a line each. */
export function besideWords(who: string, open: string, calls: string[]): string {
  return `You are beside ${who} ${IN_WINDOW}${open}\n\n${calls.join('\n')}\n\n${RULES}`
}

/** With a blank before it; empty unless what the tab held is gone. */
export function restartWords({ restarted }: SideState): string {
  return restarted ? ' The Lab started again since this chat’s last turn.' : ''
}
