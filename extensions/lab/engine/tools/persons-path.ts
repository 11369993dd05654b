import { cleanEnv, loginPath } from '#packages/os'
import { lab } from '../state/lab.ts'

/** The PATH of the person’s own terminal, in which their tools are looked for. */
export async function personsPath(): Promise<string> {
  const { options } = lab()
  return options.loginPath ? options.loginPath() : loginPath()
}

/** What a program of the person’s is started with. */
export async function personsEnv(): Promise<NodeJS.ProcessEnv> {
  return { ...cleanEnv(), PATH: await personsPath() }
}
