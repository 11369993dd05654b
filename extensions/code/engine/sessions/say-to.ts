import { badInput } from '#packages/contracts'
import { withPaths } from '#packages/helpers'
import { helperName } from '../assistants/models.ts'
import { code } from '../bound.ts'
import { attachOf } from '../picks/paths.ts'
import type { CodeSession, TurnGiven } from '../types.ts'
import { live } from './live.ts'
import { PHONE_SAYS } from './refusals.ts'
import { put, recOf } from './rows.ts'
import { withGiven } from './settings.ts'
import { addUnread, tellHelper } from './tell-helper.ts'
import { write } from './thread.ts'

/** Words for an active session: they answer the ask that waits, or reach the helper. */
export async function sayTo(
  { id }: Pick<CodeSession, 'id'>,
  text: string,
  given: TurnGiven = {},
): Promise<void> {
  const words = text.trim()
  if (!words) return
  const session = recOf(id)
  const turn = live().get(id)
  refuse(session, given, turn?.session !== undefined)
  const attached = attachOf(given.files ?? [])
  const next = withGiven(session, given)

  const { asks } = code().e
  const waiting = [...(turn?.pending ?? [])].find((ask) => asks.get(ask)?.state === 'waiting')
  if (turn && waiting) {
    write.user(next, turn.n, words, attached)
    put(next)
    const paths = [...attached.files, ...attached.images]
    asks.answer(waiting, 'no', withPaths(words, paths))
  } else if (turn?.session) {
    tellHelper(addUnread(next, turn.n, [words], attached), turn, words, attached)
  } else {
    // The turn takes all that was said until its helper starts.
    write.user(next, next.turns, words, attached)
    put(next)
  }
}

function refuse(session: CodeSession, { web }: TurnGiven, started: boolean) {
  if (session.place === 'cloud' && !session.pull && !started) {
    throw badInput('It is on its way to Claude’s cloud. Send this once it is there.')
  }
  if (web && !session.web) throw badInput(PHONE_SAYS.atWork)
  if (session.stopping) {
    throw badInput(
      `${helperName(session.helper)} is stopping, so it can’t read your words now. Say them again once it has stopped.`,
    )
  }
}
