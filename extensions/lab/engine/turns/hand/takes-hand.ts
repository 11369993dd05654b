/**
 * Whether a coding helper’s `python` can run on the bench. Codex makes the PATH of its shell anew, and
 * its sandbox opens no connection to this computer.
 */
export function takesHand(helper: string): boolean {
  return helper !== 'codex'
}
