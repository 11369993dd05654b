import { notBuilt } from '../not-built.ts'
import type { FlowSetting } from '../types/index.ts'

/** What `TESSARY_FLOW` says; undefined when it is unset or empty. Throws for another form. */
export function flowSetting(env: NodeJS.ProcessEnv): FlowSetting | undefined {
  return notBuilt('flowSetting', env)
}
