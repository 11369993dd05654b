import type { Exec, RunResult } from './src/types.ts'

/** What a program answers: its output, or how it failed. */
type Answer = string | Partial<RunResult>

/**
 * Plays the outside programs of a driver: the first entry whose words all stand in a command
 * answers it, and nothing is said by what no entry names.
 */
export function playedPrograms(answers: [string, Answer | (() => Answer)][]) {
  const commands: string[] = []
  const environments: Record<string, string>[] = []
  const exec: Exec = async (program, args, { env = {}, onLine } = {}) => {
    const command = [program.split('/').at(-1), ...args].join(' ')
    commands.push(command)
    environments.push(env)
    const rule = answers.find(([words]) => words.split(' ').every((word) => command.includes(word)))
    const answer = typeof rule?.[1] === 'function' ? rule[1]() : (rule?.[1] ?? '')
    const result = typeof answer === 'string' ? { stdout: answer } : answer
    for (const line of result.stdout?.split('\n') ?? []) if (line.trim()) onLine?.(line)
    return { code: 0, stdout: '', stderr: '', ...result }
  }
  return { exec, commands, environments }
}
