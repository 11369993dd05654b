import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  promises,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { find } from '#packages/os'
import { testWall } from '#packages/sandbox/test-wall.ts'
import type { ScriptAsk, ScriptWhere } from '../types.ts'
import { runScript } from './run-script.ts'

const interpreter = process.env.TESSARY_PYTHON ?? find('python3')
if (interpreter) {
  // A launcher of versions, as pyenv has, doesn’t work behind the wall.
  const path = execFileSync(interpreter, ['-c', 'import sys; print(sys.executable)'])
  process.env.TESSARY_PYTHON = String(path).trim()
}
const skip = (process.platform === 'linux' && testWall()) || (!interpreter && 'there is no Python')

/** A program’s folder with a file of the person’s beside it. */
function programFolder(t: TestContext): string {
  const root = realpathSync(mkdtempSync(join(tmpdir(), 'program-')))
  t.after(() => rmSync(root, { recursive: true }))
  mkdirSync(join(root, 'temp'))
  for (const [file, text] of [
    ['private.json', '"secret"'],
    ['program/data.txt', 'beside'],
    ['program/scripts/part.py', 'def name(): return "edited"'],
    ['program/assets/more.mjs', 'export const more = "edited"'],
    ['program/node_modules/lib/index.js', 'module.exports = "edited"'],
    ['program/files/old.txt', 'old'],
    ['program/files/gone.txt', 'gone'],
  ] as const) {
    mkdirSync(dirname(join(root, file)), { recursive: true })
    writeFileSync(join(root, file), text)
  }
  return join(root, 'program')
}

/** Runs a script in that folder; what failed is told in its words. */
async function ran(folder: string, ask: Partial<ScriptAsk>, more: Partial<ScriptWhere> = {}) {
  const temp = join(folder, '../temp')
  const files = {
    'scripts/main.py': 'import part; print(part.name())',
    'scripts/part.py': 'def name(): return "approved"',
    'scripts/main.mjs': 'import { more } from "../assets/more.mjs"; console.log(more)',
    'scripts/lib.mjs': 'import "lib"',
    'assets/more.mjs': 'export const more = "approved"',
    'assets/names.txt': 'Ada',
  }
  try {
    return await runScript(
      {
        node: 'r',
        language: 'python',
        file: null,
        code: null,
        packages: [],
        network: false,
        input: null,
        ...ask,
      },
      { folder, files, check: false, temp: () => temp, ...more },
    )
  } catch (error) {
    return (error as Error).message
  } finally {
    assert.deepEqual(readdirSync(temp), [])
  }
}

const python = (...lines: string[]) => ({ code: ['import os, json, sys', ...lines].join('\n') })
const node = (...lines: string[]) => ({ language: 'node', code: lines.join('\n') }) as const
const PRIVATE = `os.path.realpath(os.environ['HOME'] + '/../../../private.json')`
const noJson =
  'the script wrote $OUTPUT, and it is not JSON: write json.dumps(value) there, or print it as the last line'

for (const [why, ask, expected] of [
  [
    'what it prints last is its data',
    python(`print('One ✓')`, `print('{"a": 1}\\n')`),
    { data: { a: 1 }, files: [], printed: 'One ✓\n{"a": 1}\n\n' },
  ],
  [
    'its output file comes first',
    python(
      `json.dump(json.load(open(os.environ['INPUT'])), open(os.environ['OUTPUT'], 'w'))`,
      'print([1])',
    ),
    { data: { n: 1 }, files: [], printed: '[1]\n' },
  ],
  [
    'Node.js reads what it was approved with, and its input',
    node(
      `import { readFileSync } from 'node:fs'`,
      `console.log(JSON.stringify([readFileSync('assets/names.txt', 'utf8'), readFileSync(0, 'utf8')]))`,
    ),
    { data: ['Ada', '{"n":1}'], files: [], printed: '["Ada","{\\"n\\":1}"]\n' },
  ],
  [
    'its folder holds the approved files and what runs write, nothing else',
    python(`print(json.dumps(sorted(os.listdir(os.environ['FOLDER']))))`),
    {
      data: ['assets', 'files', 'scripts'],
      files: [],
      printed: '["assets", "files", "scripts"]\n',
    },
  ],
  [
    'what a script loads of the assets is approved too',
    { language: 'node', file: 'scripts/main.mjs' },
    { data: null, files: [], printed: 'approved\n' },
  ],
  [
    'the scripts are those that the run began with',
    { file: './scripts/main.py' },
    { data: null, files: [], printed: 'approved\n' },
  ],
  [
    'nothing else of the folder is started',
    { file: 'data.txt' },
    'there is no script data.txt in this automation',
  ],
  [
    'an output that is no JSON',
    python(`open(os.environ['OUTPUT'], 'w').write('x')`, 'print([1])'),
    noJson,
  ],
  [
    'an output that would take the engine seconds to read',
    python(`open(os.environ['OUTPUT'], 'w').write(json.dumps([[]] * 300_001))`),
    'the script gave back too many lists and records to read: write them to a file in $FILES, and give back its name',
  ],
  [
    'an output that links to a file of the person’s',
    python(`os.symlink(${PRIVATE}, os.environ['OUTPUT'])`),
    noJson,
  ],
] as [string, Partial<ScriptAsk>, unknown][]) {
  test(why, { skip }, async (t) => {
    assert.deepEqual(await ran(programFolder(t), { input: { n: 1 }, ...ask }), expected)
  })
}

const refusedNet =
  'the script tried to reach the internet, which it may only do with network: true:'
const checkedNet =
  'the script tried to reach the internet, which a check run holds back (a run for real may, with network: true):'
const refusedWrite =
  "the script tried to write outside the automation's files/, which the sandbox refused:"

for (const [why, ask, where, lead, said] of [
  [
    'a name to look up',
    python(`import urllib.request; urllib.request.urlopen('http://example.com')`),
    {},
    refusedNet,
    /URLError/,
  ],
  [
    'a connection from Node.js',
    node(`import net from 'node:net'; net.connect(80, '127.0.0.1')`),
    {},
    refusedNet,
    /EACCES/,
  ],
  [
    'the internet in a check',
    { ...node(`await fetch('http://example.com')`), network: true },
    { check: true },
    checkedNet,
    /getaddrinfo/,
  ],
  ['a file outside', python(`open(${PRIVATE}, 'w')`), {}, refusedWrite, /private\.json/],
  [
    'a file of its own folder that nobody approved',
    python(`open(os.environ['FILES'] + '/../data.txt')`),
    {},
    refusedWrite,
    /data\.txt/,
  ],
  [
    'a package of its own folder that nobody approved',
    { language: 'node', file: 'scripts/lib.mjs' },
    {},
    'the script stopped with an error:',
    /Cannot find package 'lib'/,
  ],
  [
    'its own mistake',
    python('1 / 0'),
    {},
    'the script stopped with an error:',
    /ZeroDivisionError/,
  ],
  [
    'only a code',
    python('sys.exit(3)'),
    {},
    'the script stopped with an error:',
    /^it ended with code 3$/,
  ],
  [
    'its time',
    python('import time; time.sleep(600)'),
    { timeoutMs: 500 },
    'the script ran past its 1 minutes and was stopped',
    /^$/,
  ],
  [
    'a stop',
    python('import time; time.sleep(600)'),
    { signal: AbortSignal.abort() },
    'the run was stopped',
    /^$/,
  ],
] as [string, Partial<ScriptAsk>, Partial<ScriptWhere>, string, RegExp][]) {
  test(`what ends a script: ${why}`, { skip }, async (t) => {
    const words = await ran(programFolder(t), ask, where)
    assert.equal(typeof words, 'string')
    const [first, ...rest] = `${words}`.split('\n')
    assert.equal(first, lead)
    assert.match(rest.join('\n'), said)
  })
}

test('what a script writes is listed; a check writes a copy, without what links lead to', {
  skip,
}, async (t) => {
  const folder = programFolder(t)
  const work = python(
    `os.chdir(os.environ['FILES'])`,
    `os.makedirs('a/b')`,
    `open('a/b/new.txt', 'w').write(open('old.txt').read())`,
    `open('old.txt', 'a').write('er')`,
    `os.remove('gone.txt')`,
    `os.symlink(${PRIVATE}, 'link')`,
    `print(json.dumps(sorted(os.listdir())))`,
  )
  const files = ['files/a/b/new.txt', 'files/old.txt']
  const [data, printed] = [['a', 'link', 'old.txt'], '["a", "link", "old.txt"]\n']
  assert.deepEqual(await ran(folder, work, { check: true }), {
    data,
    files: [],
    printed,
    held: files,
  })
  assert.equal(existsSync(join(folder, 'files/a')), false)
  assert.deepEqual(await ran(folder, work), { data, files, printed })
  assert.equal(readFileSync(join(folder, 'files/old.txt'), 'utf8'), 'older')

  const stolen = python(`print(open(os.environ['FILES'] + '/link').read())`)
  assert.match(`${await ran(folder, stolen, { check: true })}`, /PermissionError/)
  rmSync(join(folder, 'files'), { recursive: true })
  symlinkSync(dirname(folder), join(folder, 'files'))
  assert.match(`${await ran(folder, stolen, { check: true })}`, /^files .* is a link/)

  const moved = `${folder} 2`
  renameSync(folder, moved)
  assert.equal(await ran(folder, work), "the automation's folder isn't there now")
  assert.equal(existsSync(folder), false, 'nothing is in its way back')
})

test('a script is ended before a disk is full', { skip }, async (t) => {
  let free = 1_500_000_000
  const disk = t.mock.method(promises, 'statfs', async () => ({ bavail: free, bsize: 1, files: 0 }))
  syncBuiltinESMExports()
  t.after(() => {
    disk.mock.restore()
    syncBuiltinESMExports()
  })
  const going = ran(programFolder(t), python('import time; time.sleep(600)'))
  while (disk.mock.callCount() < 5) await wait(20)
  free = 700_000_000
  assert.equal(await going, 'there was hardly any room left on the disk, so the script was ended')
})

for (const [why, ask] of [
  ['Python', python('bytearray(5_000_000_000)')],
  ['Node.js', node('new ArrayBuffer(5_000_000_000)')],
] as const) {
  test(`a script can’t take all memory: ${why}`, { skip }, async (t) => {
    const words = await ran(programFolder(t), ask)
    assert.match(
      `${words}`,
      /^the script stopped with an error:\n.*(MemoryError|allocation failed)/s,
    )
  })
}

test('a long output is cut, and its last line read whole', { skip }, async (t) => {
  const long = python(`print('x' * 2_000_000)`, `print(json.dumps(['é' * 9000]))`)
  const result = await ran(programFolder(t), long)
  if (typeof result === 'string') assert.fail(result)
  assert.deepEqual(result.data, ['é'.repeat(9000)])
  assert.equal(result.printed, `${'x'.repeat(8000)}…`)
})

test('packages come in an environment of their own', { skip }, async (t) => {
  const folder = programFolder(t)
  const home = dirname(folder)
  const uv = join(home, 'uv')
  const python3 = process.env.TESSARY_PYTHON ?? ''
  // Makes the environment as the real one does, with a package that says its name.
  const lines = [
    '#!/bin/sh',
    'case "$1" in',
    `venv) ${python3} -m venv --without-pip .venv;;`,
    'pip) for lib in .venv/lib/python*/site-packages; do echo "name = 7" > $lib/seven.py; done;;',
    'esac',
  ]
  writeFileSync(uv, lines.join('\n'), { mode: 0o755 })
  process.env.TESSARY_UV = uv
  t.after(() => delete process.env.TESSARY_UV)

  const ask = { ...python('import seven', 'print([seven.name])'), packages: ['seven'] }
  const result = await ran(folder, ask, { envs: join(home, 'envs'), home })
  assert.deepEqual(result, { data: [7], files: [], printed: '[7]\n' })
  const without = await ran(folder, ask)
  assert.equal(
    without,
    'a script with packages needs a place for its Python, and this run has none',
  )
})
