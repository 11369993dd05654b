import { join } from 'node:path'
import { ffmpeg, run as runProgram } from '#packages/media'
import { Ids } from '#packages/store'
import type { MakingRunContext, ProviderOutput } from '../../types/run.ts'
import { chanceOf } from './chance.ts'
import { takeTime } from './take-time.ts'

/** A hum of half a minute, or a whoosh for a sound effect. */
export async function mockSound(ctx: MakingRunContext): Promise<ProviderOutput> {
  const { run, task, work, signal } = ctx
  await takeTime(ctx, 1500 + 1000 * Ids.chance())

  const pitch = Math.round(160 + 200 * chanceOf(`${run.id}:${run.prompt}`)())
  const sound = task.id === 'sfx' ? whoosh(pitch) : hum(pitch)
  const file = join(work, 'mock.m4a')
  const aac = ['-c:a', 'aac', '-b:a', '160k']
  await runProgram(ffmpeg('-y', '-f', 'lavfi', '-i', sound, ...aac, file), { signal })
  return { kind: 'audio', file }
}

function whoosh(seed: number): string {
  const noise = `anoisesrc=color=pink:amplitude=0.4:duration=4:seed=${seed}`
  return `${noise},afade=t=in:d=0.05,afade=t=out:st=1.5:d=2.5`
}

function hum(pitch: number): string {
  const wave = (share: number) => `sin(2*PI*${share * pitch}*t)`
  const swell = '(1+0.5*sin(2*PI*2*t))'
  const chord = `0.2*${wave(1)}*${swell}+0.12*${wave(1.25)}+0.1*${wave(1.5)}`
  return `aevalsrc='${chord}':s=44100:d=30,afade=t=in:d=1,afade=t=out:st=27:d=3`
}
