import { FoundWords } from '../found-words/index.ts'
import { KeyPicture } from '../key-picture/index.ts'
import { Message, type MessageShown } from '../message/index.ts'
import { SpaceChip, spaceColour } from '../space-chip/index.ts'

export const SMALL_PARTS = {
  SpaceChip: Chips,
  FoundWords: () => (
    <p>
      <FoundWords text="Is the new tea page up? The TEApot is still missing." query="tea PAGE" />
    </p>
  ),
  KeyPicture: Keys,
  Message: () => (
    <div>
      {MESSAGES.map((message) => (
        <Message key={message.at} message={message} note={message.note} />
      ))}
    </div>
  ),
}

const HOUR_MS = 3_600_000
const NOW = Date.now()
const MESSAGES: (MessageShown & { note?: string })[] = [
  {
    who: { name: 'Ann Baker' },
    at: NOW - 3 * HOUR_MS,
    text: 'Is the new page up?\nIt should be at https://example.com/tea.',
    note: 'ann@example.com',
    attachments: [{ kind: 'file', name: 'plan.pdf', type: 'application/pdf', size: 234_567 }],
  },
  { who: { name: 'Me', you: true }, at: NOW - 2 * HOUR_MS, text: 'It is.' },
  { who: { name: 'Ann Baker' }, at: NOW, text: 'I still see the old one.', fresh: true },
]

function Chips() {
  return (
    <div className="k-page-line">
      <SpaceChip />
      {['0', '1', '2', '3', '4', '5', '6', '7', '8'].map((seed) => (
        <span key={seed} className="p-space" style={{ color: spaceColour(seed) }}>
          Garden
        </span>
      ))}
    </div>
  )
}

function Keys() {
  return (
    <div className="k-page-line">
      <KeyPicture of="a key" label="Ann’s key" />
      <KeyPicture of="b key" label="Yours" />
      <KeyPicture of="c key" label="A phone" size={96} letters={false} />
    </div>
  )
}
