import type { Shell } from '../shell.ts'

/** Answers what pages ask but for homes, links and updates. */
export function answerWindows(shell: Shell): void {
  const { platform, token, machineWindows } = shell

  platform.handle('tessary:engine', ({ window }) =>
    machineWindows.engineFor(
      window,
      shell.locked
        ? { url: null, token: '', locked: true }
        : { url: shell.engine?.url ?? null, token },
    ),
  )
}
