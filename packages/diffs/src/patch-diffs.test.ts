import assert from 'node:assert/strict'
import { test } from 'node:test'
import { patchDiffs } from './index.ts'

for (const [why, patch, expected] of [
  [
    'an envelope with a file that moves',
    `*** Begin Patch
*** Update File: old.ts
*** Move to: src/new.ts
@@
 const a = 1
-const b = 2
+const b = 3
*** End of File
*** End Patch`,
    [['src/new.ts', 'changed', 1, 1, [[0, 0, 3]]]],
  ],
  [
    'an envelope whose lines look like headers',
    `*** Begin Patch
*** Update File: a.sql
--- the old comment
+++ 1
*** Add File: b.ts
+one
*** Delete File: c.ts
*** End Patch`,
    [
      ['a.sql', 'changed', 1, 1, [[0, 0, 2]]],
      ['b.ts', 'new', 1, 0, [[0, 0, 1]]],
      ['c.ts', 'deleted', 0, 0, []],
    ],
  ],
  [
    'git’s diff of several files',
    `diff --git a/new.ts b/new.ts
new file mode 100644
--- /dev/null
+++ b/new.ts
@@ -0,0 +1,2 @@
+one
+++ two
\\ No newline at end of file
diff --git a/gone.ts b/gone.ts
--- a/gone.ts
+++ /dev/null
@@ -1 +0,0 @@
-one
diff --git a/old.ts b/old.ts
--- a/old.ts
+++ b/old.ts
@@ -10,3 +12,2 @@ function total() {
 one
-two
@@ -30 +31 @@
-three
+four`,
    [
      ['new.ts', 'new', 2, 0, [[1, 1, 2]]],
      ['gone.ts', 'deleted', 0, 1, [[1, 1, 1]]],
      [
        'old.ts',
        'changed',
        1,
        2,
        [
          [10, 12, 2],
          [30, 31, 2],
        ],
      ],
    ],
  ],
  ['words that are no patch', 'Nothing changed.\n - but this', []],
] as const) {
  test(`reads ${why}`, () => {
    const diffs = patchDiffs(patch.replaceAll('\n', '\r\n'))
    assert.deepEqual(
      diffs.map(({ path, kind, added, removed, hunks }) => [
        ...[path, kind, added, removed],
        hunks.map(({ a, b, lines }) => [a, b, lines.length]),
      ]),
      expected,
    )
  })
}
