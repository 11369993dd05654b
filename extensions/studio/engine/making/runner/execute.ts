import { notBuilt } from '../../state/not-built.ts'

/** The job’s handler: makes a request, or follows one that a restart cut off. It never throws. */
export async function handleRequest(payload: unknown): Promise<void> {
  return notBuilt('making', payload)
}

/** Runs one request; `ref` is the service’s job of one that is picked up again. */
export async function execute(id: string, signal: AbortSignal, ref?: string): Promise<void> {
  return notBuilt('making', id, signal, ref)
}
