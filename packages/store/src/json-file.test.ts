import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { jsonFile } from './json-file.ts'
import { memoryFiles } from './memory-files.ts'
import { Clock } from './seams.ts'

afterEach(() => Clock.use(null))

const names = (json: unknown) => (Array.isArray(json) ? (json as string[]) : undefined)

test('a missing file is empty, and what is written is read', () => {
  const files = memoryFiles('/home')
  const friends = jsonFile(files, 'friends.json', names)
  assert.equal(friends.read(), null)
  friends.write(['ada'])
  assert.deepEqual(jsonFile(files, 'friends.json', names).read(), ['ada'])
})

for (const damaged of ['["ada", "b', '{"ada": 1}']) {
  test(`the damaged file ${damaged} is copied aside before the first write, read or not`, () => {
    Clock.use({ now: () => 5 })
    for (const readFirst of [true, false]) {
      const files = memoryFiles('/home')
      files.writeBytes('friends.json', damaged)
      const friends = jsonFile(files, 'friends.json', names)
      if (readFirst) assert.equal(friends.read(), null)
      friends.write(['eve'])
      friends.write(['eve', 'joe'])
      assert.deepEqual(files.walk(), ['friends.json', 'friends.json.damaged-5'])
      assert.equal(files.readBytes('friends.json.damaged-5')?.toString(), damaged)
      assert.deepEqual(friends.read(), ['eve', 'joe'])
    }
  })
}

test('a file that can’t be read is not written', () => {
  const files = memoryFiles('/home')
  files.writeJson('friends.json', ['ada'])
  const friends = jsonFile({ ...files, readBytes: () => null }, 'friends.json', names)
  assert.throws(() => friends.read(), /friends\.json can’t be read/)
  assert.throws(() => friends.write(['eve']), /friends\.json can’t be read/)
  assert.deepEqual(files.readJson('friends.json'), ['ada'])
})
