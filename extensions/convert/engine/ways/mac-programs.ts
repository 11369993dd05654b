import { existsSync } from 'node:fs'

/** A Mac’s own converters. Other systems have neither. */
export const SIPS_PROGRAM = '/usr/bin/sips'
export const TEXTUTIL_PROGRAM = '/usr/bin/textutil'

/** Of pictures. */
export const hasSips = () => existsSync(SIPS_PROGRAM)

/** Of texts. */
export const hasTextutil = () => existsSync(TEXTUTIL_PROGRAM)
