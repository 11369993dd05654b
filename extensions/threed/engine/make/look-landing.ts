import { present, usd } from '#packages/contracts'
import type { Landing } from '../types/make.ts'
import type { ModelMaking } from '../types/model.ts'

/** What the landing of a new look says of its version, and how it is summed up. */
export function lookLanding({
  of,
  source,
}: Pick<ModelMaking, 'of' | 'source'>): Pick<Landing, 'extra' | 'summaryOf'> {
  return {
    extra: present({ change: 'look', of, line: 'New look from a photo', photo: source }),
    summaryOf: (name, secs, spent) => `A new look for “${name}” in ${secs} s for ${usd(spent)}`,
  }
}
