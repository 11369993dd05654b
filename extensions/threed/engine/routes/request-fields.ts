import { z } from 'zod'
import { MAKE_INPUT } from '../make/make-input.ts'

/*
 * What a request’s body gives is somebody else’s. A value that can’t be used counts as absent, so that
 * the window may send its whole form.
 */

/** Some words that aren’t blank, as they were typed. */
const WORDS = z.string().regex(/\S/).optional().catch(undefined)

export const TEXT = z.string().min(1).optional().catch(undefined)

const TEXTS = z
  .array(z.unknown())
  .transform((values) =>
    values.filter((value): value is string => typeof value === 'string' && value !== ''),
  )
  .optional()
  .catch(undefined)

const { tier, picture, pull } = MAKE_INPUT.shape

/** What a model is made from, how, and what it is called. */
export const MAKE_FIELDS = z.object({
  words: WORDS,
  photo: TEXT,
  photos: TEXTS.transform((photos) => (photos?.length ? photos : undefined)),
  pull: pull.catch(undefined),
  tier: tier.catch(undefined),
  picture: picture.catch(undefined),
  name: WORDS,
  model: TEXT,
})

/** The same of a model that is made on this Mac. */
export const CAPTURE_FIELDS = z.object({
  photos: TEXTS,
  video: TEXT,
  level: z.enum(['rough', 'good', 'best', 'finest']).optional().catch(undefined),
  name: WORDS,
  model: TEXT,
})
