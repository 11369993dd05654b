import { pageScript } from './runtimes.ts'

/**
 * The last script of a live page: it tells the window what the person points at, and draws the
 * window’s pins and outlines over the screen.
 */
export const BRIDGE = pageScript('bridge.js')
