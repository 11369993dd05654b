import { z } from 'zod'

/** It goes into addresses: "." and ".." would lead elsewhere. */
const NAME = /^(?!\.+(?:\/|$))[\w.-]+(?:\/(?!\.+$)[\w.-]+)?$/

export const HUB_NAME = z.string().regex(NAME, 'is a Hub name like owner/name')
