import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Manager } from '../../catalogue/tools.ts'
import { versionOf } from './found-tools.ts'
import { PARSERS, packageOf, samePackage } from './listings.ts'

const WINGET = `\r   - \r   \\ \rName            Id                    Version   Available Source
----------------------------------------------------------------
DuckDB CLI      DuckDB.cli            > 1.1.3   1.2.0     winget
Visual Studio … Microsoft.VisualStud… 17.1                winget
Nothing`

const SCOOP = `Installed apps:

Name Version Source Updated
---- ------- ------ -------
jq   1.7.1   main   2026-01-01`

for (const [manager, text, rows] of [
  ['brew', 'jq 1.6_1 1.7.1_2\nlonely\n', ['jq 1.7.1']],
  ['apt', 'ii \tlibfoo:amd64\t1:2.3-4ubuntu1\nrc \told\t1.0-1\n', ['libfoo 2.3']],
  ['winget', WINGET, ['DuckDB.cli 1.1.3', 'Microsoft.VisualStud… 17.1']],
  ['scoop', SCOOP, ['jq 1.7.1']],
  ['scoop', 'Installed apps:\n  jq 1.7.1 *global* [main]\n', ['jq 1.7.1']],
  ['uv', 'jupyterlab v4.2.0\n- jupyter-lab\n', ['jupyterlab 4.2.0']],
  ['pip', '[{"name":"a","version":"1"},{"name":2,"version":"1"},null]', ['a 1']],
  ['pip', 'WARNING: no', []],
  ['npm', '{"dependencies":{"graphqurl":{"version":"1.0.1"},"b":{}}}', ['graphqurl 1.0.1']],
  ['cargo', 'fd-find v8.7.0:\n    fd\nmine v0.1.0 (/src/mine):\n', ['fd-find 8.7.0', 'mine 0.1.0']],
] as [Manager, string, string[]][]) {
  test(`what ${manager} lists: ${rows}`, () => {
    const packages = PARSERS[manager](text)
    assert.deepEqual(
      packages.map((row) => `${row.package} ${row.version}`),
      rows,
    )
  })
}

for (const [manager, words, name] of [
  ['brew', 'brew install --cask homebrew/core/jq', 'jq'],
  ['winget', 'winget install -s winget --exact --id DuckDB.cli', 'DuckDB.cli'],
  ['winget', 'winget install --source winget jq', 'jq'],
  ['uv', 'uv pip install ruff', undefined],
  ['pip', 'pip install polars[all]>=1.0', 'polars'],
  ['apt', 'sudo apt-get install -y ruby', 'ruby'],
] as [Manager, string, string | undefined][]) {
  test(`${words} installs ${name}`, () => assert.equal(packageOf(manager, words.split(' ')), name))
}

test('a package has one name in many spellings', () => {
  assert.ok(samePackage('pip', 'scikit_learn', 'Scikit-Learn'))
  assert.ok(!samePackage('npm', 'a_b', 'a-b'))
  assert.ok(samePackage('winget', 'Microsoft.VisualStud…', 'Microsoft.VisualStudioCode'))
  assert.ok(!samePackage('winget', '…', 'Microsoft.VisualStudioCode'))
})

for (const [line, name, version] of [
  ['git version 2.39.3 (Apple Git-145)', 'Git', '2.39.3'],
  ['tool version 2.4.1 (build 7)', 'tool', '2.4.1'],
  ['libx 9.9 Tool v1.2.3-beta', 'tool', 'v1.2.3-beta'],
  ['no number 7', '', ''],
] as const) {
  test(`the version in “${line}”`, () => assert.equal(versionOf(line, name), version))
}
