import type { CardOf } from '../../types/play.ts'
import type { CloseFacts } from '../../types/pty.ts'
import { sessionKey } from '../play-tools.ts'
import { playground } from '../session/playground.ts'
import { familyOf, frontOf } from './family.ts'

/** What still runs on a card, to be asked about before it closes. Undefined without a session. */
export async function closeFacts(
  tool: string,
  options: CardOf = {},
): Promise<CloseFacts | undefined> {
  const session = playground().sessions.get(sessionKey(tool, options.experiment))
  if (!session) return undefined
  const { program, pty, state } = session
  const isTerminal = session.tool === 'terminal'
  const block = isTerminal ? undefined : session.blocks.goingNow()
  const front = isTerminal && pty ? frontOf(await familyOf(pty.tty()), pty.pid()) : undefined
  return {
    program,
    open: state === 'open',
    going: block && block.said === undefined ? block.input : null,
    front: front?.command ?? null,
  }
}
