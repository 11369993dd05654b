import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Makes the Lab’s base in a test’s home from the Python of the computer, without any packages. */
export function testBase(home: string) {
  const venv = join(home, 'cache/lab/env/base/.venv')
  execFileSync('/usr/bin/python3', ['-m', 'venv', '--without-pip', venv])
  writeFileSync(join(venv, '.ready'), '')
}
