import { existsSync } from 'node:fs'
import { diskFiles } from '#packages/store'
import { readInPlace } from '../places/file-in-place.ts'
import { refuseLink } from '../places/paths.ts'
import { isExperiment, pileOf } from '../places/place-records.ts'
import { lab } from '../state/lab.ts'

const FILE = 'question.md'

/**
 * Reads an experiment’s question.md; what this gives writes it back when it has gone from its place. A run
 * that cleans up there may delete it, and without it the experiment and its chat would be gone.
 */
export function keepQuestion(experiment: string): () => void {
  const { root } = lab()
  const text = readInPlace(pileOf(root, experiment), FILE)
  return () => {
    const pile = pileOf(root, experiment)
    if (!text || isExperiment(pile) || !existsSync(pile)) return
    refuseLink(pile)
    diskFiles(pile).writeBytes(FILE, text)
    lab().log(`lab: ${experiment}: its turn deleted ${FILE}, which is back`)
  }
}
