import type { Judge, JudgeQuestion } from './types.ts'

/** A judge for tests that gives each line the score under the name in it, 0 for any other. */
export function testJudge(scores: Record<string, number>, more: Partial<Judge> = {}) {
  const asked: { state: Record<string, unknown>; questions: Record<string, JudgeQuestion> }[] = []
  const judge: Judge = {
    off: () => undefined,
    async score(state, questions) {
      asked.push({ state, questions })
      const results = Object.entries(questions).map(([key, { instruction }]) => {
        const name = /function: (.*?)[(,]/.exec(instruction)?.[1] ?? key
        return [key, scores[name] ?? 0] as const
      })
      return { scores: Object.fromEntries(results), cost: 0.01 }
    },
    ...more,
  }
  return { judge, asked }
}

export const lineFor = (name: string) => `${name}(a: string)\n  // Does ${name}`
