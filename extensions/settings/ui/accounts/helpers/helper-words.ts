import type { CatalogueRow, HelperRow } from '../../../engine/types.ts'

/** How a coding helper stands, in one line. */
export function helperLine(helper: HelperRow, plan: Pick<CatalogueRow, 'state' | 'line'>): string {
  const { state, version, who, how, by } = helper
  const copy = [by === 'yours' && 'your own copy', version].filter(Boolean).join(' ')
  const words = {
    missing: [plan.line],
    getting: ['Getting it'],
    signed_out: ['Signed out', copy],
    waiting: ['Waiting for you to sign in'],
    installed: ['On this computer', copy],
    ready: [
      plan.state === 'off' ? 'You turned it off' : `Signed in${who ? ` as ${who}` : ''}`,
      !who && how,
      copy,
    ],
  }[state]
  return words.filter(Boolean).join(' · ')
}
