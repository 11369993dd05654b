/** How an installed extension stands, as Settings says it too. */
export const STATES = {
  on: { tone: 'ok', words: 'On' },
  off: { tone: 'dim', words: 'Off' },
  starting: { tone: 'info', words: 'Starting' },
  stopped: { tone: 'bad', words: 'Stopped' },
  refused: { tone: 'bad', words: 'Can’t be switched on' },
} as const
