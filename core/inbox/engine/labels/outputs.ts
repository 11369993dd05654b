import { z } from 'zod'

/** The automations that fold into a label. */
export const AUTOMATIONS = z.array(z.object({ id: z.string(), name: z.string() }))
