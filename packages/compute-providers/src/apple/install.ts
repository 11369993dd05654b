import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { getPinned } from '../downloads.ts'
import { failure } from '../last-words.ts'
import type { OnStep } from '../types.ts'
import { checkPkgSignature } from './check-pkg-signature.ts'
import { type AppleWorld, neededRuntime } from './runtime.ts'
import { startService } from './service.ts'

const PKGUTIL = '/usr/sbin/pkgutil'
const CODESIGN = '/usr/bin/codesign'

/** What runs with the person’s rights: each must be signed by Apple’s team itself. */
const PROGRAMS = ['bin/container', 'bin/container-apiserver']

/** Gets Apple’s own release into the home, and starts it. */
export async function installApple(world: AppleWorld, onStep: OnStep): Promise<void> {
  const { home, pkg, download, exec, now, installRoot, appRoot } = world
  const { version, team } = pkg
  const say = (line: string) => onStep({ line })
  const file = join(home, 'cache', 'downloads', `container-${version}-installer-signed.pkg`)
  await mkdir(dirname(file), { recursive: true })
  await getPinned(pkg, file, download, say)

  say('Checking Apple’s signature')
  const signature = await exec(PKGUTIL, ['--check-signature', file])
  const fault =
    signature.code === 0 ? checkPkgSignature(signature.stdout, team) : 'This package isn’t signed.'
  if (fault) {
    await rm(file, { force: true })
    throw new TessaryError(`${fault} It wasn’t opened.`, { status: 502 })
  }

  say('Unpacking')
  const fresh = join(home, 'cache', `container-${version}-${process.pid}-${now()}`)
  try {
    await rm(fresh, { recursive: true, force: true })
    const unpacked = await exec(PKGUTIL, ['--expand-full', file, fresh])
    if (unpacked.code !== 0) throw failure('Apple’s package didn’t unpack', unpacked)
    const payload = join(fresh, 'Payload')
    const signer = `-R=anchor apple generic and certificate leaf[subject.OU] = "${team}"`
    for (const program of PROGRAMS) {
      const { code } = await exec(CODESIGN, [
        '--verify',
        '--strict',
        signer,
        join(payload, program),
      ])
      if (code === 0) continue
      throw new TessaryError(
        `${program} in Apple’s package isn’t signed by Apple’s container team. It wasn’t used.`,
        { status: 502 },
      )
    }
    await rm(installRoot, { recursive: true, force: true })
    await mkdir(dirname(installRoot), { recursive: true })
    await rename(payload, installRoot)
  } finally {
    await rm(fresh, { recursive: true, force: true })
  }
  await rm(file, { force: true })
  await mkdir(appRoot, { recursive: true })

  say('Starting it, and getting Apple’s Linux kernel')
  await startService(world, neededRuntime(world), say)
  say(`Apple’s container ${version} is ready`)
}
