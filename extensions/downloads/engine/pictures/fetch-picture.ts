import { notBuilt } from '../state/not-built.ts'
import type { KeptPicture } from './as-jpeg.ts'

/** Nothing for what is no picture, is too large, or lies in this computer’s own network. */
export async function fetchOne(url: string): Promise<KeptPicture | undefined> {
  return notBuilt('fetchOne', url)
}

/** The first of the addresses that gives a picture. Never rejects. */
export async function firstOf(urls: string[]): Promise<KeptPicture | undefined> {
  return notBuilt('firstOf', urls)
}
