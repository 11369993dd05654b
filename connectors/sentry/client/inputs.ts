import { z } from 'zod'

/** What several functions take. */
export const issue = z
  .string()
  .min(1)
  .describe('its link, its number, or its short id, as in WEB-1A3')
