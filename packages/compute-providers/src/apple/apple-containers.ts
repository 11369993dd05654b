import { rm } from 'node:fs/promises'
import { TessaryError } from '#packages/contracts'
import { diskUse } from '../disk-use.ts'
import { megabytes } from '../downloads.ts'
import { dropHand, handOver, takeBackHand } from '../hand-over.ts'
import { failure } from '../last-words.ts'
import { MachineGone } from '../machine-gone.ts'
import { checkProviderId, isMachine, volumeOf } from '../new-machine.ts'
import { localSizes } from '../sizes.ts'
import type { AppleOptions, ComputeDriver, RunResult } from '../types.ts'
import { versionIn } from '../version-in.ts'
import { containersOf, inspectedState, isMissing } from './containers.ts'
import { installApple } from './install.ts'
import { letGo } from './let-go.ts'
import { makeMachine } from './make-machine.ts'
import { appleWorld, neededRuntime, runtimeHere, SYSTEM_CONTAINER, whyNever } from './runtime.ts'
import { notHere, serviceRuns, serviceStatus, startService, stopService } from './service.ts'

/** Apple’s `container`, on macOS 26 or later with Apple silicon. */
export function appleContainers(options: AppleOptions = {}): ComputeDriver {
  const world = appleWorld(options)
  const places = [world.installRoot, world.appRoot]

  /** The copy in use, for a command on one machine. */
  function runtimeFor(providerId: string) {
    checkProviderId(providerId)
    return neededRuntime(world)
  }

  return {
    id: 'apple-containers',
    name: 'Apple’s containers',
    local: true,

    async found() {
      const never = whyNever(world)
      if (never) return { found: false, can: 'never', why: never }
      const runtime = runtimeHere(world)
      if (!runtime) {
        const size = megabytes(world.pkg.bytes)
        const why = `Apple’s container isn’t on this computer yet: the Tessary gets it from Apple’s own release (${size} MB, signed by Apple), with no password.`
        return { found: false, can: 'install', why }
      }
      const { own, run } = runtime
      const version = versionIn((await run(['--version'])).stdout)
      if (version) {
        const how = own ? 'The Tessary’s own, in its home' : `Yours, in ${SYSTEM_CONTAINER}`
        return { found: true, version, how, own }
      }
      if (!own) {
        const why = `Apple’s container in ${SYSTEM_CONTAINER} doesn’t answer.`
        return { found: false, can: 'never', why }
      }
      const why = 'Apple’s container in the Tessary’s home doesn’t answer: get it again.'
      return { found: false, can: 'install', why }
    },

    async install(onStep) {
      const never = whyNever(world)
      if (never) throw new TessaryError(never, { status: 409 })
      if (runtimeHere(world)?.own === false) {
        throw new TessaryError(
          `Apple’s container is already on this computer, in ${SYSTEM_CONTAINER}: the Tessary uses yours.`,
          { status: 409 },
        )
      }
      await installApple(world, onStep)
    },

    async offers() {
      if (whyNever(world)) return []
      return [
        {
          id: 'apple-containers',
          provider: 'apple-containers',
          name: 'Apple’s containers',
          sizes: localSizes(world.room(world.home), 'arm64'),
          arch: ['arm64'],
          where: 'This computer',
        },
      ]
    },

    make: async (ask, onStep) => makeMachine(world, neededRuntime(world), ask, onStep),

    async start(providerId, hand) {
      const runtime = runtimeFor(providerId)
      await startService(world, runtime)
      if (hand) handOver(world.home, providerId, hand)
      const start = await runtime.run(['start', providerId])
      if (start.code === 0) return
      takeBackHand(world.home, providerId)
      throw failureOf(start, 'The machine didn’t start')
    },

    async stop(providerId) {
      const runtime = runtimeFor(providerId)
      if (!(await serviceRuns(world, runtime))) return
      const stop = await runtime.run(['stop', providerId])
      if (stop.code !== 0) throw failureOf(stop, 'The machine didn’t stop')
    },

    async remove(providerId) {
      const runtime = runtimeFor(providerId)
      const { run } = runtime
      await startService(world, runtime)
      const removal = await run(['delete', '--force', providerId])
      if (removal.code !== 0 && !isMissing(removal)) {
        throw failure('The machine wasn’t removed', removal)
      }
      const volume = volumeOf(providerId)
      const volumeRemoval = await run(['volume', 'delete', volume])
      if (volumeRemoval.code !== 0) {
        const volumes = await run(['volume', 'list', '--format', 'json'])
        if (volumes.code !== 0 || volumes.stdout.includes(`"${volume}"`)) {
          throw failure('Its home wasn’t removed', volumeRemoval)
        }
      }
      dropHand(world.home, providerId)
    },

    async up() {
      const runtime = runtimeHere(world)
      if (!runtime) return false
      const { running, elsewhere } = await serviceStatus(world, runtime)
      return running && !elsewhere
    },

    async idle({ image }) {
      const runtime = runtimeHere(world)
      if (!runtime) return undefined
      const { running, elsewhere } = await serviceStatus(world, runtime)
      return running && !elsewhere ? letGo(runtime, image) : undefined
    },

    async footprint() {
      return runtimeHere(world)?.own ? { bytes: await diskUse(places) } : undefined
    },

    async uninstall() {
      const runtime = runtimeHere(world)
      if (!runtime) {
        throw new TessaryError('Apple’s container isn’t on this computer.', { status: 409 })
      }
      if (!runtime.own) {
        throw new TessaryError(
          `Apple’s container here is yours, in ${SYSTEM_CONTAINER}: the Tessary doesn’t remove it.`,
          { status: 409 },
        )
      }
      const status = await serviceStatus(world, runtime)
      if (status.elsewhere && status.installRoot === world.installRoot) throw notHere(status)
      if (status.running && !status.elsewhere) {
        const machines = (await containersOf(runtime)).filter(({ name }) => isMachine(name))
        if (machines.length > 0) {
          const names = machines.map(({ name }) => name).join(', ')
          throw new TessaryError(`Remove its machines first: ${names}.`, { status: 409 })
        }
        await stopService(runtime)
      }
      const bytes = await diskUse(places)
      for (const place of places) await rm(place, { recursive: true, force: true })
      return { bytes }
    },

    async state(providerId) {
      const runtime = runtimeFor(providerId)
      if (!(await serviceRuns(world, runtime))) return 'stopped'
      const answer = await runtime.run(['inspect', providerId])
      const state = answer.code === 0 ? inspectedState(answer.stdout) : undefined
      if (state) return state
      if (isMissing(answer)) return 'gone'
      throw failure('Apple’s container didn’t say how the machine is', answer)
    },
  }
}

function failureOf(result: RunResult, line: string) {
  return isMissing(result) ? new MachineGone(result.stderr.trim()) : failure(line, result)
}
