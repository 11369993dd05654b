import { FoundWords } from '../found-words/index.ts'
import { KeyPicture } from '../key-picture/index.ts'
import { SpaceChip, spaceColour } from '../space-chip/index.ts'

export const SMALL_PARTS = {
  SpaceChip: Chips,
  FoundWords: () => (
    <p>
      <FoundWords text="Is the new tea page up? The TEApot is still missing." query="tea PAGE" />
    </p>
  ),
  KeyPicture: Keys,
}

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
