import { registerHandler } from '../queue/handlers.ts'
import { filesInWork } from '../queue/queued.ts'
import { itemNews } from '../state/item-news.ts'
import { MANY_FILES } from '../types/numbers.ts'
import { extractClip, joinVideo, splitVideo } from './cut-video.ts'
import { findDuplicates } from './find-duplicates.ts'
import { findHardCuts } from './find-hard-cuts.ts'
import { makeItemThumb } from './make-item-thumb.ts'
import { makeLoop } from './make-loop.ts'
import { readDates } from './read-dates.ts'
import { readFacts } from './read-facts.ts'
import { takeFingerprint } from './take-fingerprint.ts'

/** Registers who reads new items, cuts videos and looks for duplicates. */
export function registerPipeline() {
  registerHandler('probe', readFacts)
  registerHandler('thumb', makeItemThumb)
  registerHandler('hash', takeFingerprint)
  registerHandler('scenes', findHardCuts)
  registerHandler('proxy', makeLoop)
  registerHandler('dates', readDates)
  registerHandler('dedupe', findDuplicates)
  registerHandler('split', splitVideo)
  registerHandler('extract', extractClip)
  registerHandler('join', joinVideo)
  itemNews().areMany = () => filesInWork() > MANY_FILES
}
