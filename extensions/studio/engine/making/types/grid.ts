import type { InputRole, OutputKind } from './records.ts'

/** What can be done with media. */
export type TaskId =
  | 'create'
  | 'vary'
  | 'style'
  | 'words'
  | 'upscale'
  | 'cutout'
  | 'expand'
  | 'anim'
  | 'extend'
  | 'vedit'
  | 'vup'
  | 'ref'
  | 'caption'
  | 'vdesc'
  | 'transcript'
  | 'ask'
  | 'clip'
  | 'song'
  | 'sfx'
  | 'read'

export interface GridTask {
  id: TaskId
  label: string
  hint: string
  /** What must be attached. */
  needs?: 'image' | 'video' | 'sound'
  api: 'chat' | 'video'
  input: OutputKind[]
  output: OutputKind
}

export interface TaskGroup {
  id: string
  label: string
  tasks: GridTask[]
}

/** An attachment as the rules see it. */
export interface MediaItem {
  kind: OutputKind
  role?: InputRole
  /** Of a clip or a sound, when known. */
  seconds?: number
}

/** The places of a video model that attachments fill. */
export type Slot = 'first' | 'last' | 'refImages' | 'source' | 'refClips' | 'sounds'
export type SlotCounts = Record<Slot, number>

/** The input whose length a video takes. */
export type FollowedInput = 'source' | 'refClips' | 'audio'

/** One way in which a video model takes its inputs. Of several that fit, the first in its list counts. */
export interface VideoMode {
  id: string
  /** It completes a sentence: "a first frame". */
  label: string
  /** Absent for all that the model does. */
  tasks?: TaskId[]
  /** The least and the most of each; none of those that are absent. */
  inputs: Partial<Record<Slot, readonly [least: number, most: number]>>
  /** The most inputs together. */
  total?: number
  prompt?: 'required'
  /** They narrow what the model makes; with "input" the shape follows the input. */
  aspects?: string[] | 'input'
  resolutions?: string[]
  seconds?: number[] | FollowedInput
  secondsByRes?: Record<string, number[]>
  aspectsByRes?: Record<string, string[]>
  noSound?: boolean
  /** How a Runware task tells the size: width and height, a resolution, or not at all. */
  size?: 'dims' | 'preset' | 'none'
  /** Merged into a Runware task as it is. */
  extra?: Record<string, unknown>
  /** A Runware task takes the source clip as the video to work on. */
  sourceAs?: 'video'
  /** Reference photos are pinned along the clip. */
  photos?: 'keyframes'
  /** The reference clip gives the movement. */
  clips?: 'motion'
}

/** What a mode leaves to pick. */
export interface ModeSettings {
  seconds: number[] | FollowedInput
  resolutions: string[]
  aspects: string[] | 'input'
  /** Whether sound may be picked. */
  sound: boolean
}

export type SectionId =
  | 'words'
  | 'photo'
  | 'startEnd'
  | 'keyframes'
  | 'refs'
  | 'motion'
  | 'sound'
  | 'edit'
  | 'extend'
  | 'upscale'

/** One section of the video maker. */
export interface VideoSection {
  id: SectionId
  label: string
  hint: string
  group: 'make' | 'guide' | 'change'
  /** The preferred first. */
  tasks: TaskId[]
  slots: SectionSlot[]
  /** One core slot is enough to start; otherwise all of them must be filled. */
  anyCore?: boolean
}

export interface SectionSlot {
  /** "photo" is a first frame or a reference photo, by the model. */
  slot: Slot | 'photo'
  kind: Exclude<OutputKind, 'text'>
  label: string
  hint: string
  core?: boolean
  /** The order of its photos matters. */
  ordered?: boolean
}

/** How a model counts the frames that photos are pinned to. */
export interface KeyframeClock {
  /** 24 when absent. */
  fps?: number
  /** Frame numbers are multiples of it. */
  frameStep?: number
  maxFrame?: number
}

export interface InputProblem {
  /** The attachment’s place from 0; absent for a problem of them all. */
  index?: number
  message: string
}

/** What the window, functions and work cards call a kind of work. */
export type MakingKind = 'image' | 'video' | 'sound' | 'text'

/** One thing that the composer offers to make. */
export interface MakingPart {
  /** Its first letter is that of its kind: i, v, s or t. */
  id: string
  /** Within a sentence it stands in lower case: "None of your models can do a talking photo yet." */
  label: string
  kind: MakingKind
  /** What the kind’s function calls it. */
  mode: string
  /** Either this … */
  task?: TaskId
  /** … or one of the video maker’s sections. */
  section?: SectionId
  /** Agents alone ask for it. */
  hidden?: boolean
}
