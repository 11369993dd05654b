import { problemOf } from '#packages/contracts'
import { say } from '#packages/ui'

/** What a menu’s press did shows by itself; why it couldn’t is told. */
export async function tell(work: Promise<unknown>) {
  try {
    await work
  } catch (error) {
    const { line, fix } = problemOf(error)
    say({ line: [line, fix].filter(Boolean).join(' ') })
  }
}
