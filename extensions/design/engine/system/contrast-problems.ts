export interface ContrastProblem {
  /** Names of variables, such as "--ink". */
  fg: string
  bg: string
  theme: 'light' | 'dark'
  ratio: number
  /** The problem in words. */
  line: string
  fix: { label: string; name: string; theme: 'light' | 'dark'; value: string }
}

export function contrastProblems(_css: string): ContrastProblem[] {
  throw new Error('not here yet')
}
