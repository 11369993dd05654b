/** What every Mac has, in the order in which it is offered. */
export const SYSTEM = [
  '-apple-system',
  'system-ui',
  'BlinkMacSystemFont',
  'ui-sans-serif',
  'ui-serif',
  'ui-monospace',
  'ui-rounded',
  'Helvetica Neue',
  'Helvetica',
  'Arial',
  'Avenir',
  'Avenir Next',
  'Futura',
  'Gill Sans',
  'Optima',
  'Georgia',
  'Times New Roman',
  'Times',
  'Palatino',
  'Baskerville',
  'Didot',
  'Hoefler Text',
  'American Typewriter',
  'Menlo',
  'Monaco',
  'SF Mono',
  'SF Pro',
  'SF Pro Text',
  'SF Pro Display',
  'New York',
  'Courier New',
  'Courier',
  'Geeza Pro',
  'Al Nile',
  'Baghdad',
  'Damascus',
  'Arial Hebrew',
  'Apple Color Emoji',
]

const GENERIC = [
  'serif',
  'sans-serif',
  'monospace',
  'cursive',
  'fantasy',
  'system-ui',
  'emoji',
  'math',
  'fangsong',
  'inherit',
  'initial',
  'unset',
  'revert',
  'var',
]

const WITHOUT_FILES = new Set([...SYSTEM, ...GENERIC].map((name) => name.toLowerCase()))

/** Whether a family needs no font file. */
export function isSystem(name: string): boolean {
  return WITHOUT_FILES.has(name.toLowerCase())
}
