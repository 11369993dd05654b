import type { AgentThread } from './agent-thread.ts'
import { Composer } from './composer.tsx'

/** A thread, what came of it, and its composer with the model pill and the ask to spend. */
export function AgentPane(props: AgentThread & { placeholder?: string }) {
  return <Composer placeholder={props.placeholder} keep={props.session} onSend={() => {}} />
}
