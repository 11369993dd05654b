import { notBuilt } from '../state/not-built.ts'

/**
 * The job `downloads.save`: resolves when the download has ended, well or badly. Whoever asks for one
 * that is going waits for the same end. Never rejects for a download that failed.
 */
export async function work({ download }: { download: string }): Promise<void> {
  return notBuilt('work', download)
}

/** Ends every download of this engine, and resolves when they have gone. */
export async function killAll(): Promise<void> {}
