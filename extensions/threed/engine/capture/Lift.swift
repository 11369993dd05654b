// Finds one thing in a photo and writes its mask: white where it is, black elsewhere.
//
//   lift <photo> <mask.png> point <x> <y>
//   lift <photo> <mask.png> box <left> <top> <right> <bottom>
//
// Numbers run from 0 to 1 from the photo’s top left. The last line that it prints is JSON: "none" is
// true where nothing stands out there, "error" says what went wrong.

import CoreGraphics
import Foundation
import ImageIO
import Vision

func end(_ answer: [String: Any], code: Int32) -> Never {
  if let line = try? JSONSerialization.data(withJSONObject: answer) {
    FileHandle.standardOutput.write(line + Data("\n".utf8))
  }
  exit(code)
}

/// One number for each pixel, row by row.
struct Levels {
  let width: Int
  let height: Int
  private(set) var values: [Float] = []

  init(_ buffer: CVPixelBuffer) {
    CVPixelBufferLockBaseAddress(buffer, .readOnly)
    defer { CVPixelBufferUnlockBaseAddress(buffer, .readOnly) }
    width = CVPixelBufferGetWidth(buffer)
    height = CVPixelBufferGetHeight(buffer)
    values.reserveCapacity(width * height)
    guard let base = CVPixelBufferGetBaseAddress(buffer) else { return }
    // Vision numbers things in bytes, and gives masks as fractions.
    let inBytes = CVPixelBufferGetPixelFormatType(buffer) == kCVPixelFormatType_OneComponent8
    for row in 0..<height {
      let start = base + row * CVPixelBufferGetBytesPerRow(buffer)
      for column in 0..<width {
        values.append(
          inBytes
            ? Float(start.load(fromByteOffset: column, as: UInt8.self))
            : start.load(fromByteOffset: column * 4, as: Float.self)
        )
      }
    }
  }

  /// The thing with the most pixels between two corners; 0, the background, is none.
  func thing(left: Double, top: Double, right: Double, bottom: Double) -> Int? {
    guard !values.isEmpty else { return nil }
    var pixels: [Int: Int] = [:]
    for row in index(top, of: height)...index(bottom, of: height) {
      for column in index(left, of: width)...index(right, of: width) {
        pixels[Int(values[row * width + column]), default: 0] += 1
      }
    }
    pixels[0] = nil
    return pixels.max { $0.value < $1.value }?.key
  }

  /// Writes all above half of the highest level in white.
  func writeMask(to file: URL) -> Bool {
    let half = (values.max() ?? 0) / 2
    let pixels = Data(values.map { $0 > half ? UInt8.max : 0 })
    guard
      let provider = CGDataProvider(data: pixels as CFData),
      let picture = CGImage(
        width: width,
        height: height,
        bitsPerComponent: 8,
        bitsPerPixel: 8,
        bytesPerRow: width,
        space: CGColorSpaceCreateDeviceGray(),
        bitmapInfo: CGBitmapInfo(rawValue: CGImageAlphaInfo.none.rawValue),
        provider: provider,
        decode: nil,
        shouldInterpolate: false,
        intent: .defaultIntent
      ),
      let png = CGImageDestinationCreateWithURL(file as CFURL, "public.png" as CFString, 1, nil)
    else { return false }
    CGImageDestinationAddImage(png, picture, nil)
    return CGImageDestinationFinalize(png)
  }

  private func index(_ share: Double, of size: Int) -> Int {
    min(size - 1, max(0, Int(share * Double(size))))
  }
}

/// Nil where nothing stands out.
@available(macOS 14.0, *)
func maskOfThing(in photo: URL, _ box: [Double]) throws -> Levels? {
  let handler = VNImageRequestHandler(url: photo, options: [:])
  let request = VNGenerateForegroundInstanceMaskRequest()
  try handler.perform([request])
  guard let things = request.results?.first else { return nil }
  let labels = Levels(things.instanceMask)
  guard let thing = labels.thing(left: box[0], top: box[1], right: box[2], bottom: box[3])
  else { return nil }
  return try Levels(things.generateScaledMaskForImage(forInstances: [thing], from: handler))
}

@available(macOS 14.0, *)
func run(photo: URL, mask file: URL, box: [Double]) -> Never {
  do {
    guard let mask = try maskOfThing(in: photo, box) else { end(["none": true], code: 1) }
    guard mask.writeMask(to: file) else {
      end(["error": "The mask couldn’t be written."], code: 1)
    }
    end([:], code: 0)
  } catch {
    end(["error": error.localizedDescription], code: 1)
  }
}

let arguments = CommandLine.arguments
let numbers = arguments.dropFirst(4).compactMap { Double($0) }
guard arguments.count > 4, numbers.count == (arguments[3] == "point" ? 2 : 4) else {
  end(["error": "lift <photo> <mask> point <x> <y> | box <left> <top> <right> <bottom>"], code: 2)
}
if #available(macOS 14.0, *) {
  run(
    photo: URL(fileURLWithPath: arguments[1]),
    mask: URL(fileURLWithPath: arguments[2]),
    box: numbers.count == 2 ? numbers + numbers : numbers
  )
} else {
  end(["error": "Pulling one thing out of a photo needs macOS 14 or later."], code: 1)
}
