import assert from 'node:assert/strict'
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { find } from '#packages/os'
import { showCard } from '../../cards/cards.ts'
import { writeRecord } from '../../places/records.ts'
import { makeExperiment } from '../../places/workspace.ts'
import { lab, useLab } from '../../state/lab.ts'
import type { RunRecord } from '../../types/runs.ts'
import { shapeOf } from './shape-of.ts'
import { tablesIn } from './tables-in.ts'
import { weightsIn } from './weights-in.ts'

process.env.TESSARY_GIT ??= find('git') ?? ''

const FILES = {
  'model/config.json': '{}',
  'model/weights.safetensors': 'w',
  'model/labels.csv': 'a\n1',
  'model/last/adapter_config.json': '{}',
  'model/last/adapters.safetensors': 'w',
  'old.joblib': 'w',
  'site/config.json': '{}',
  'site/1.tsv': 'a\tb',
  'in/m.parquet': 'PAR1 and more',
  'in/m.origin.json': '[{"a": 1}]',
  'played.parquet': 'PAR1[{"a": "x"}]PAR1',
  'a/b/c/d/e.csv': 'n,"a ""b"""\n1,"x\ny"\n2,\n',
  'a/b/c/d/e/f.csv': 'a',
  'object.json': '{"a": 1}',
  'none.json': '[]',
  'list.jsonl': '[1]\n',
  'rows.jsonl': '{"a": true}\n\n{"__proto__": "2026-01-02"}\n',
  'empty.csv': '',
  '.hidden/a.csv': 'a',
  'node_modules/a.csv': 'a',
}

test('weights and tables of a place, the newest first, and tables’ shapes', async (t) => {
  const { e } = await testApp(t, 'extensions/lab', { prepare: () => useLab({ install: false }) })
  await inEngine(e, async () => {
    const { id, pile } = await makeExperiment(lab().root, { question: 'What is there?' })
    for (const [at, [path, text]] of Object.entries(FILES).entries()) {
      mkdirSync(dirname(join(pile, path)), { recursive: true })
      writeFileSync(join(pile, path), text)
      utimesSync(join(pile, path), 1000 - at, 1000 - at)
    }
    for (const [n, path] of [
      [9, 'site/1.tsv'],
      [12, 'rows.jsonl'],
    ] as const) {
      const run = { n, experiment: id, started: n, changed: [path] }
      writeRecord(pile, run as unknown as RunRecord)
    }
    assert.deepEqual(await weightsIn(pile), ['model', 'old.joblib'])
    assert.deepEqual(await tablesIn(pile), [
      'rows.jsonl',
      'site/1.tsv',
      'in/m.parquet',
      'played.parquet',
      'a/b/c/d/e.csv',
    ])

    const dataset = {
      kind: 'dataset',
      title: 'M',
      file: 'in/m.parquet',
      origin: 'Inbox',
      sample: [],
    }
    for (const rows of [4, 5]) {
      const card = { ...dataset, rows, columns: [{ name: 'a', type: 'link' }, { name: 'b' }] }
      assert.ok(showCard(id, pile, { card }).ok)
    }
    const wide = Array.from({ length: 10_001 }, (_, at) => `{"c${at}":1}`)
    writeFileSync(join(pile, 'wide.jsonl'), wide.join('\n'))
    for (const [path, rows, columns] of [
      ['wide.jsonl', 10_001, undefined],
      ['in/m.parquet', 5, { a: 'link', b: 'text' }],
      ['played.parquet', 1, { a: 'text' }],
      ['a/b/c/d/e.csv', 2, { n: 'number', 'a "b"': 'text' }],
      ['rows.jsonl', 2, { a: 'yesno', ['__proto__']: 'time' }],
      ['site/1.tsv', undefined, undefined],
      ['gone.csv', undefined, undefined],
    ] as const) {
      const shape = await shapeOf(pile, path)
      const types = shape.columns?.map(({ name, type }) => [name, type])
      assert.deepEqual(
        { path, rows: shape.rows, types },
        { path, rows, types: columns && Object.entries(columns) },
      )
    }
  })
})
