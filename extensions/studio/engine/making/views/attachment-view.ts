import { present } from '#packages/contracts'
import { library } from '../../library/library.ts'
import { nameOf } from '../../library/name-of.ts'
import { thumbAddress } from '../../views/item-view.ts'
import { getInput, getOutput, getRequest } from '../records/lookups.ts'
import type { MakingAttachment } from '../types/records.ts'
import type { AttachmentView } from '../types/views.ts'
import { picOf } from './output-view.ts'

type Shown = Omit<AttachmentView, 'slot' | 'role'>

export function attachmentView(attachment: MakingAttachment): AttachmentView {
  const { slot = '', role } = attachment
  return present({ slot, role, ...whatIsShown(attachment) })
}

function whatIsShown(attachment: MakingAttachment): Shown {
  switch (attachment.kind) {
    case 'file':
      return soundShown(attachment.fileId)
    case 'item':
      return itemShown(attachment.itemId)
    case 'output':
      return outputShown(attachment.outputId)
  }
}

function soundShown(id: string): Shown {
  const { name = 'A sound', duration } = getInput(id) ?? {}
  return { file: id, name, kind: 'sound', pic: { id }, seconds: duration }
}

function itemShown(id: string): Shown {
  const item = library().get(id)
  const kind = item?.kind === 'video' || item?.kind === 'sound' ? item.kind : 'image'
  return {
    item: id,
    name: item ? nameOf(item) : 'Gone from the Library',
    kind,
    pic: present({ id, src: item && thumbAddress(item) }),
    seconds: item?.seconds,
  }
}

function outputShown(id: string): Shown {
  const output = getOutput(id)
  const request = output && getRequest(output.request)
  const ref = request ? `${request.seq}.${output.idx}` : ''
  const isMoving = output?.kind === 'video'
  return {
    output: ref,
    outputId: id,
    name: ref ? `@${ref}` : 'A result that was deleted',
    kind: isMoving ? 'video' : output?.kind === 'audio' ? 'sound' : 'image',
    pic: output ? picOf(output) : { id },
    seconds: output?.duration,
  }
}
