import { sep } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { filesIn } from '../../files/execute/made-files.ts'
import { readInPlace } from '../../places/file-in-place.ts'

/** Bytes of a file whose imports are looked for: they stand at its beginning. */
const MOST = 1_000_000

// "from numpy.linalg import norm", "import numpy as np, pandas"
const IMPORTS =
  /^[ \t]*(?:from[ \t]+([A-Za-z_]\w*)(?:\.[\w.]*)?[ \t]+import\b|import[ \t]+([^#;\r\n]*))/gm

/** The .py files that import each package by its own name: their paths in the folder. */
export async function usedBy(packages: string[], folder: string): Promise<Map<string, string[]>> {
  const users = new Map<string, string[]>()
  for (const path of [...(await filesIn(folder)).keys()].sort()) {
    if (!path.endsWith('.py')) continue
    const text = readInPlace(folder, path, MOST)?.toString() ?? ''
    for (const name of importsIn(text)) {
      const paths = users.get(name) ?? []
      users.set(name, paths)
      paths.push(path.replaceAll(sep, '/'))
    }
    await nextTurn()
  }
  return new Map(
    packages.flatMap((name) => {
      const paths = users.get(name.toLowerCase().replace(/[-.]/g, '_'))
      return paths ? [[name, paths]] : []
    }),
  )
}

/** The modules that a Python file imports, without those beside it. */
export function importsIn(text: string): Set<string> {
  const names = Array.from(text.matchAll(IMPORTS), ([, from, list = '']) =>
    from ? [from] : list.split(',').map((one) => /^\s*([A-Za-z_]\w*)/.exec(one)?.[1] ?? ''),
  )
  return new Set(names.flat().filter(Boolean))
}
