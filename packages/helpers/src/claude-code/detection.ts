import { present } from '#packages/contracts'
import { recordOf, textOf } from '../shared/fields.ts'
import type { HelperDetection } from '../types.ts'

/** What `claude auth status --json` prints, also when it exits with 1 since nobody is signed in. */
export function claudeDetection(bin: string, output: string): HelperDetection {
  const record = recordOf(output.slice(output.indexOf('{')))
  if (record?.loggedIn !== true) return { state: 'signed_out', bin }
  return present({
    state: 'ready',
    bin,
    how: textOf(record.authMethod) || undefined,
    who: textOf(record.email) || undefined,
  })
}
