import { notBuilt } from '../not-built.ts'

/** The service’s short name, else the host in small letters. */
export function whoOf(host: string): string {
  return notBuilt('whoOf', host)
}

/** Whether it is a server on this computer. */
export function isLocal(url: string | URL): boolean {
  return notBuilt('isLocal', url)
}
