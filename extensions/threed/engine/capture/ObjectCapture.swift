// Makes a 3D model from a folder of photos with Apple’s Object Capture.
//
//   objectcapture --check
//   objectcapture <photos> <folder to make> preview|reduced|medium|full
//
// It prints JSON, a line at a time: "supported" for a check; "progress" from 0 to 1, with the "stage"
// and the seconds "left" where macOS tells them; "error" for what went wrong. The folder then holds an
// OBJ with its materials and pictures.

import Foundation
import RealityKit

func say(_ fields: [String: Any]) {
  guard let line = try? JSONSerialization.data(withJSONObject: fields) else { return }
  FileHandle.standardOutput.write(line + Data("\n".utf8))
}

func fail(_ words: String) -> Never {
  say(["error": words])
  exit(1)
}

@available(macOS 12.0, *)
func detail(named name: String) -> PhotogrammetrySession.Request.Detail? {
  switch name {
  case "preview": return .preview
  case "reduced": return .reduced
  case "medium": return .medium
  case "full": return .full
  default: return nil
  }
}

// Older command line tools know nothing of these.
#if compiler(>=5.9)
  @available(macOS 14.0, *)
  func name(_ stage: PhotogrammetrySession.Output.ProcessingStage) -> String? {
    switch stage {
    case .preProcessing: return "preProcessing"
    case .imageAlignment: return "imageAlignment"
    case .pointCloudGeneration: return "pointCloudGeneration"
    case .meshGeneration: return "meshGeneration"
    case .textureMapping: return "textureMapping"
    case .optimization: return "optimization"
    @unknown default: return nil
    }
  }
#endif

/// What macOS tells apart from the progress, and is said with it.
@available(macOS 12.0, *)
func extras(_ output: PhotogrammetrySession.Output) -> [String: Any]? {
  #if compiler(>=5.9)
    if #available(macOS 14.0, *), case .requestProgressInfo(_, let info) = output {
      var fields: [String: Any] = [:]
      if let stage = info.processingStage { fields["stage"] = name(stage) }
      if let left = info.estimatedRemainingTime, left.isFinite { fields["left"] = left.rounded() }
      return fields
    }
  #endif
  return nil
}

@available(macOS 12.0, *)
func capture(
  photos: URL,
  into folder: URL,
  detail: PhotogrammetrySession.Request.Detail
) async throws {
  try FileManager.default.createDirectory(at: folder, withIntermediateDirectories: true)
  let session = try PhotogrammetrySession(
    input: photos,
    configuration: PhotogrammetrySession.Configuration()
  )
  // Its outputs alone don’t keep it alive.
  defer { withExtendedLifetime(session) {} }
  try session.process(requests: [.modelFile(url: folder, detail: detail)])

  var more: [String: Any] = [:]
  for try await output in session.outputs {
    if let fields = extras(output) {
      more = fields
      continue
    }
    switch output {
    case .requestProgress(_, let fraction):
      say(more.merging(["progress": fraction]) { _, progress in progress })
    case .requestError(_, let error):
      fail(error.localizedDescription)
    case .processingCancelled:
      fail("Stopped")
    case .processingComplete:
      return
    default:
      break
    }
  }
}

@available(macOS 12.0, *)
func run(_ arguments: [String]) -> Never {
  if arguments.dropFirst().first == "--check" {
    say(["supported": PhotogrammetrySession.isSupported])
    exit(0)
  }
  guard arguments.count == 4, let level = detail(named: arguments[3]) else {
    fail("objectcapture <photos> <folder> preview|reduced|medium|full")
  }
  let photos = URL(fileURLWithPath: arguments[1], isDirectory: true)
  // Only for a folder is it an OBJ.
  let folder = URL(fileURLWithPath: arguments[2], isDirectory: true)
  Task.detached {
    do {
      try await capture(photos: photos, into: folder, detail: level)
      exit(0)
    } catch {
      fail(error.localizedDescription)
    }
  }
  dispatchMain()
}

if #available(macOS 12.0, *) {
  run(CommandLine.arguments)
} else {
  fail("Object Capture needs macOS 12 or later.")
}
