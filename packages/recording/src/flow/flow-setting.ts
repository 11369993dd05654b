import { basename } from 'node:path'
import type { FlowMode } from '#packages/engine'
import type { FlowSetting } from '../types/index.ts'

const SETTING = /^(record|replay|real):(.+)$/s

/** What `TESSARY_FLOW` says; undefined when it is unset or empty. Throws for another form. */
export function flowSetting({ TESSARY_FLOW: text }: NodeJS.ProcessEnv): FlowSetting | undefined {
  if (!text) return undefined
  const [, mode, dir] = SETTING.exec(text) ?? []
  if (!mode || !dir) {
    throw new Error(
      `TESSARY_FLOW is record:<folder> or replay:<folder> (real:<folder> for a real run), not ${text}`,
    )
  }
  return { mode: mode as FlowMode, dir, name: basename(dir) }
}
