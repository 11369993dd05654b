import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { watchFolder } from '#packages/os'

/** A folder with a note in a folder of its own, and what is told of it. */
function watched(
  t: TestContext,
  { changed = () => {}, skip }: { changed?(): unknown; skip?(path: string): boolean } = {},
) {
  const scratch = mkdtempSync(join(tmpdir(), 'watch-'))
  const folder = join(scratch, 'notes')
  mkdirSync(join(folder, 'old'), { recursive: true })
  writeFileSync(join(folder, 'old/note'), '')
  const told: (string[] | undefined)[] = []
  const errors: unknown[] = []
  const hear = (paths?: string[]) => {
    told.push(paths?.sort())
    return changed()
  }
  const stop = watchFolder(folder, hear, { onError: (error) => errors.push(error), skip })
  t.after(() => {
    stop()
    rmSync(scratch, { recursive: true })
  })

  return {
    scratch,
    folder,
    errors,
    stop,
    told,
    write: (path: string) => writeFileSync(join(folder, path), 'new'),
    async next() {
      while (told.length === 0) await setTimeout(20)
      return told.shift()
    },
  }
}

test('changes made together are told once, also in folders that are new or moved', async (t) => {
  const { folder, scratch, write, next } = watched(t)
  write('old/note')
  mkdirSync(join(folder, 'new/deep'), { recursive: true })
  write('new/deep/note')
  assert.deepEqual(await next(), ['new', 'new/deep', 'new/deep/note', 'old/note'])

  mkdirSync(join(scratch, 'away'))
  renameSync(join(scratch, 'away'), join(folder, 'back'))
  renameSync(join(folder, 'new'), join(folder, 'newer'))
  await next()
  for (const path of ['back/note', 'newer/deep/note']) write(path)
  assert.deepEqual(await next(), ['back/note', 'newer/deep/note'])
})

test('what is skipped is neither told of nor waited for', async (t) => {
  const skip = (path: string) => path.split('/').includes('data')
  const { write, folder, next, told } = watched(t, { skip })
  mkdirSync(join(folder, 'old/data/deep'), { recursive: true })
  const busy = setInterval(() => write('old/data/deep/note'), 50)
  t.after(() => clearInterval(busy))
  await setTimeout(500)
  assert.deepEqual(told, [])
  const since = performance.now()
  write('old/note')
  assert.deepEqual(await next(), ['old/note'])
  assert.ok(performance.now() - since < 2_000, 'the busy folder held it up')
})

test('a folder that goes and comes again is watched again', async (t) => {
  const { folder, write, next, errors } = watched(t)
  rmSync(folder, { recursive: true })
  while ((await next()) !== undefined);
  mkdirSync(folder)
  assert.equal(await next(), undefined)
  write('note')
  assert.deepEqual(await next(), ['note'])
  assert.deepEqual(errors, [])
})

test('neither odd links nor a failing listener end the watch', async (t) => {
  const failure = new Error('failed')
  const changed = async () => Promise.reject(failure)
  const { folder, write, next, errors } = watched(t, { changed })
  symlinkSync('loop', join(folder, 'loop'))
  symlinkSync('..', join(folder, 'up'))
  assert.deepEqual(await next(), ['loop', 'up'])
  write('old/note')
  assert.deepEqual(await next(), ['old/note'])
  await setTimeout()
  assert.deepEqual(errors, [failure, failure])
})

test('after its stop nothing is told, and no process waits for it', async (t) => {
  const { folder, write, told, stop } = watched(t)
  write('old/note')
  stop()
  await setTimeout(500)
  assert.deepEqual(told, [])
  const module = new URL('watch-folder.ts', import.meta.url)
  const script = `const { watchFolder } = await import('${module}')
    watchFolder(${JSON.stringify(folder)}, () => {}, { onError() {} })`
  execFileSync(process.execPath, ['--input-type=module', '-e', script], { timeout: 60_000 })
})
