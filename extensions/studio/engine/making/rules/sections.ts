import { notBuilt } from '../../state/not-built.ts'
import type { SectionId, Slot, SlotCounts, TaskId, VideoMode, VideoSection } from '../types/grid.ts'

/** What the sections read of a model. */
export interface SectionModel {
  tasks: TaskId[]
  modes: VideoMode[]
}

/** The sections of the video maker, in order. */
export const AI_VIDEO_SECTIONS: readonly VideoSection[] = []

export function sectionDef(id: SectionId): VideoSection | undefined {
  return AI_VIDEO_SECTIONS.find((section) => section.id === id)
}

/** The task that the model does there, the section’s preferred first. */
export function sectionTask(section: VideoSection, model: SectionModel): TaskId | undefined {
  return notBuilt('video sections', section, model)
}

export function sectionModes(section: VideoSection, model: SectionModel): VideoMode[] {
  return notBuilt('video sections', section, model)
}

/** Where the photo of a talking photo goes. */
export function photoSlot(section: VideoSection, model: SectionModel): Slot {
  return notBuilt('video sections', section, model)
}

/** The inputs with which the section can start. */
export function coreStarts(section: VideoSection, model: SectionModel): SlotCounts[] {
  return notBuilt('video sections', section, model)
}

/** Whether the model can start the section. */
export function inSection(section: VideoSection, model: SectionModel): boolean {
  return notBuilt('video sections', section, model)
}
