import { present } from '#packages/contracts'
import { callAsDesign, dataOf, textFrom } from './call-code.ts'

/** How a session of Code’s stands. */
export interface SessionNow {
  /** Absent when Code doesn’t say. */
  state?: string
  /** Its last message. */
  said?: string
  /** The whole of it, as Code’s own screen draws it. */
  view?: unknown
}

/** Throws where Code isn’t there, or doesn’t know the session. */
export async function codeSession(
  session: string,
  { thread }: { thread?: true } = {},
): Promise<SessionNow> {
  const { state, said, view } = dataOf(
    await callAsDesign('code.session', present({ session, thread })),
  )
  return present({ state: textFrom(state), said: textFrom(said), view })
}
