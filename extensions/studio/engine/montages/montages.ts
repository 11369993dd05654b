import { notBuilt } from '../state/not-built.ts'
import type { Montage } from '../types/montage.ts'

/** What the screen or a caller sent, unchecked; with `montage` that one is changed. */
export interface MontageFields {
  montage?: string
  name?: string
  shape?: string
  fit?: string
  /** Clips, or ids of items. */
  clips?: unknown
}

export function saveMontage(fields: MontageFields): Montage {
  return notBuilt('saveMontage', fields)
}

export function appendToMontage(
  montage: string,
  items: string[],
): { montage: Montage; added: number; skipped: number } {
  return notBuilt('appendToMontage', montage, items)
}

export function removeFromMontage(
  montage: string,
  items: string[],
): { montage: Montage; removed: number } {
  return notBuilt('removeFromMontage', montage, items)
}

export function duplicateMontage(montage: string): Montage {
  return notBuilt('duplicateMontage', montage)
}

/** What it rendered stays in the Library. */
export function deleteMontage(montage: string): Montage {
  return notBuilt('deleteMontage', montage)
}
