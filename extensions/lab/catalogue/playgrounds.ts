import type { PlaygroundSettings } from '../engine/types/catalogue.ts'

const COLOURS = 'xterm-256color'
const BLOCKS = 'A block for each line'
const LINES = 'The last 10,000 lines of each block'

/**
 * How each tool’s program is spoken to on a card, by the tool’s id; "terminal" among them. Prompts and
 * failures stand here as the programs print them on a terminal.
 */
export const PLAYGROUNDS: Record<string, PlaygroundSettings> = {
  terminal: {
    prompt: '',
    lang: 'shell',
    ask: 'A command',
    ends: { by: 'marks' },
    screen: 'A whole terminal',
    keep: 'The last 1,000 lines above its screen',
    TERM: COLOURS,
  },
  python: {
    prompt: '>>>',
    lang: 'python',
    ask: 'A line of Python',
    ends: {
      by: 'prompts',
      prompts: ['>>> ', '... '],
      // "ZeroDivisionError: division by zero", "__main__.Late: x", "KeyboardInterrupt"
      fails: [
        '^(?:\\w+\\.)*\\w*(?:Error|Exception|Interrupt|Iteration|Exit|Group)(?:: .*)?$',
        '^(?:\\w+\\.)+[A-Z]\\w*: ',
      ],
    },
    screen: BLOCKS,
    keep: LINES,
    TERM: COLOURS,
  },
  node: {
    prompt: '>',
    lang: 'javascript',
    ask: 'A line of JavaScript',
    ends: { by: 'prompts', prompts: ['> ', '| ', '... '], failsAny: ['^Uncaught(?:[ :]|$)'] },
    screen: BLOCKS,
    keep: LINES,
    TERM: COLOURS,
  },
  sqlite: {
    prompt: 'sqlite>',
    lang: 'sql',
    ask: 'A line of SQL',
    ends: {
      by: 'prompts',
      prompts: ['sqlite> ', '   ...> '],
      failsAny: ['^(?:(?:Parse|Runtime) error|Error)\\b'],
    },
    screen: BLOCKS,
    keep: 'The answers’ rows, until the card closes',
    TERM: COLOURS,
    start: ['.headers off', '.mode json', '.timer on'],
    startBy: 'cmd',
    answers: 'sqlite',
  },
}
