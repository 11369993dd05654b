/** The ref that holds the folder as it was before a drawer’s turn. */
export function beforeRef(turn: string): string {
  return `refs/design/before/${turn}`
}

/** Keeps the folder as it is, staged and unstaged; answers the commit that holds it. */
export function keepAsIs(_dir: string, _ref: string): string {
  throw new Error('not here yet')
}

export function dropBefore(_dir: string, _ref: string) {
  throw new Error('not here yet')
}

/** Drops what was kept longer ago than `age` milliseconds; answers the refs dropped. */
export function pruneBefore(_dir: string, _age = 86_400_000): string[] {
  throw new Error('not here yet')
}
