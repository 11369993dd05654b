import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { lab, useLab } from '../state/lab.ts'
import type { StartCommand } from '../types/share.ts'
import {
  newFileName,
  startCommand,
  startTool,
  windowedCard,
  windowedTool,
} from './windowed-tool.ts'

test('a tool with its own window starts on its place, which its card lists', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'lab-windowed-'))
  const bin = join(home, 'bin')
  const program = join(bin, 'obsidian')
  mkdirSync(bin)
  writeFileSync(program, '', { mode: 0o755 })
  writeFileSync(join(bin, 'xdg-open'), '', { mode: 0o755 })
  const starts: StartCommand[] = []
  const { e } = await testApp(t, 'extensions/lab', {
    home,
    prepare: () =>
      useLab({
        install: false,
        inventory: { plan: () => [] },
        loginPath: () => bin,
        detect: () => ({
          tools: [{ id: 'obsidian', kind: 'screen', found: program, version: '1.8', via: 'path' }],
          ways: [],
        }),
        start: (file, args) => void starts.push({ file, args }),
      }),
  })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  await inEngine(e, async () => {
    assert.throws(() => windowedTool('python'), { status: 404 })
    await assert.rejects(startTool('bruno'), {
      status: 409,
      line: 'Bruno isn’t on this device: press its card to install it (Add a tool).',
    })
    const first = { id: 'obsidian', name: 'Obsidian', file: program, args: [], place: 'Obsidian' }
    assert.deepEqual(await startTool('obsidian'), { ...first, made: true })

    const place = join(lab().root, 'documents/Obsidian')
    mkdirSync(join(place, '.obsidian'))
    for (const name of ['note 10.md', 'note 2.MD', 'Untitled.md', 'Untitled 2.md', 'a.txt']) {
      writeFileSync(join(place, name), '')
    }
    writeFileSync(join(place, '.obsidian/hidden.md'), '')
    const { made, file, args } = await startTool('obsidian')
    assert.deepEqual(
      { made, file, args },
      {
        made: false,
        file: join(bin, 'xdg-open'),
        args: [`obsidian://open?path=${encodeURIComponent(place)}`],
      },
    )
    assert.deepEqual(starts.at(-1), { file, args })
    assert.equal(newFileName('obsidian'), 'Untitled 3.md')
    assert.throws(() => newFileName('bruno'), { status: 400 })

    const { files, how, version, ...card } = await windowedCard('obsidian')
    assert.deepEqual(
      {
        names: files.map(({ name }) => name),
        path: files[0]?.path,
        how,
        version,
        place: card.place,
      },
      {
        names: ['note 2.MD', 'note 10.md', 'Untitled 2.md', 'Untitled.md'],
        path: 'documents/Obsidian/note 2.MD',
        how: 'on this device',
        version: '1.8',
        place: { name: 'Obsidian', ext: 'md', made: true, new: 'Untitled.md' },
      },
    )
    const missing = await windowedCard('bruno')
    assert.deepEqual([missing.found, missing.version, missing.files], [false, '', []])

    const on = (platform: string, id = 'altair') =>
      startCommand(windowedTool(id), { platform, folder: place, which: () => null })
    assert.deepEqual(on('darwin'), { file: 'open', args: ['-a', 'Altair GraphQL Client'] })
    assert.equal(on('win32', 'obsidian').args[0], 'url.dll,FileProtocolHandler')
    assert.throws(() => on('linux', 'obsidian'), {
      line: 'Obsidian isn’t on this device’s PATH, so Open can’t start it here.',
      fix: 'Start Obsidian as you usually do; its place is Obsidian in Documents.',
      status: 409,
    })
  })
})
