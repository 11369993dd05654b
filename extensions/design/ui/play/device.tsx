import type { ReactNode } from 'react'
import { chromeBox, TARGET, type TargetId } from '#packages/parts/src/design/devices.ts'

/** How large a screen is with its device around it. */
export function deviceSize(device: TargetId, size: { w: number; h: number }) {
  return chromeBox(TARGET[device].chrome, size.w, size.h)
}

/** The device that a screen is shown in, at `scale`. */
export function Device(props: {
  device: TargetId
  size: { w: number; h: number }
  scale: number
  /** In the window’s title bar, or the browser’s address bar. */
  title: string
  children: ReactNode
}) {
  const { device, size, scale, title, children } = props
  const { chrome } = TARGET[device]
  const box = deviceSize(device, size)
  const px = (length: number) => length * scale
  return (
    <div
      className={`design-device ${chrome}`}
      style={{ width: px(box.w), height: px(box.h), borderRadius: px(box.outer) }}
    >
      {chrome === 'window' && (
        <div className="design-bar" style={{ height: px(box.bar) }}>
          {title}
        </div>
      )}
      <div
        className="design-glass"
        style={{
          left: px(box.left),
          top: px(box.top),
          width: px(size.w),
          height: px(size.h),
          borderRadius: chrome === 'window' ? undefined : px(box.inner),
        }}
      >
        {children}
      </div>
      {chrome === 'browser' && (
        <div className="design-bar at-end" style={{ height: px(box.bar), bottom: px(box.left) }}>
          {title}
        </div>
      )}
    </div>
  )
}
