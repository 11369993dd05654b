import { lineCounter } from '#packages/contracts'
import type { Source } from './source.ts'

/*
 * What no screen may do, since a design is shown without the internet and must stay in its page.
 * These rules tell whoever draws; the page itself is walled in where it is built and shown.
 */

interface Rule {
  found: RegExp
  words: string
  /** In code only. CSS may hold these as words. */
  code?: true
}

const RULES: readonly Rule[] = [
  {
    found: /url\(\s*["']?(?:https?:)?\/\//i,
    words: 'loads something from the internet (url(http…))',
  },
  {
    found: /@import\s*(?:url\(\s*)?["']?(?:https?:)?\/\//i,
    words: 'imports CSS from the internet',
  },
  {
    found: /\bsrc\s*=\s*(?:\{\s*)?["'`](?:https?:)?\/\//i,
    words: 'loads a picture or file from the internet (src="http…")',
  },
  {
    found: /\b(?:fetch|XMLHttpRequest|WebSocket|EventSource|sendBeacon)\s*\(/,
    words: 'reaches the network',
  },
  {
    found: /\bnew\s+(?:XMLHttpRequest|WebSocket|EventSource|Worker|SharedWorker)\b/,
    words: 'reaches the network',
  },
  { found: /\bimport\s*\(/, words: 'loads code while it runs' },
  {
    found: /\beval\s*\(|\bnew\s+Function\b|\bFunction\s*\(/,
    words: 'runs code from words (eval or Function)',
    code: true,
  },
  {
    // Not "We kept the process. It works.", which a screen may say.
    found: /\bglobalThis\b|\bprocess\.\w|\brequire\s*\(/,
    words: 'reaches outside the page',
    code: true,
  },
  {
    found: /\b(?:parent|top|opener)\.(?:postMessage|location|document)/,
    words: 'reaches outside the page',
    code: true,
  },
  {
    found: /\b(?:document\.cookie|localStorage|sessionStorage|indexedDB)\b/,
    words: 'keeps data in the browser',
    code: true,
  },
]

/** The first place that breaks each rule. */
export function pageProblems({ path, kind, code }: Source): string[] {
  const lineAt = lineCounter(code)
  return RULES.flatMap((rule) => {
    const at = rule.code && kind === 'css' ? -1 : code.search(rule.found)
    if (at < 0) return []
    return [
      `${path}:${lineAt(at)}: it ${rule.words}; nothing may load from the internet or leave the page.`,
    ]
  })
}
