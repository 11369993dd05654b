// Node.js writes stacks itself. What it throws when there is no room for that leads out of here.
delete Error.captureStackTrace
// React’s development build sets it, and goes on when nothing comes of that.
Object.defineProperty(Error, 'stackTraceLimit', { get() {}, set() {}, configurable: false })
