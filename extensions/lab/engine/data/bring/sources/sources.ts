import type { BringSource } from '../../../types/bring.ts'
import type { Source } from '../bringing.ts'
import { fromCall } from './from-call.ts'
import { fromChat } from './from-chat.ts'
import { fromCode } from './from-code.ts'
import { fromDesign } from './from-design.ts'
import { fromDownloads } from './from-downloads.ts'
import { fromExperiment } from './from-experiment.ts'
import { fromInbox } from './from-inbox.ts'
import { fromLibrary } from './from-library.ts'
import { fromSpace } from './from-space.ts'

/** In the order in which people are told of them. */
export const SOURCES: Record<BringSource, Source> = {
  inbox: fromInbox,
  library: fromLibrary,
  downloads: fromDownloads,
  space: fromSpace,
  code: fromCode,
  design: fromDesign,
  chat: fromChat,
  call: fromCall,
  experiment: fromExperiment,
}
