// Speaks to the language model that macOS carries, as an OpenAI-compatible service would.
//
// With `--check` it prints whether the model can be used now. Without an argument it reads one
// chat request from its standard input, prints the answer, whole or as an event stream, and ends.

import Foundation
import FoundationModels

struct ChatRequest: Decodable {
  let messages: [Message]
  let max_tokens: Int?
  let stream: Bool?
}

struct Message: Decodable {
  let role: String
  let text: String

  enum Field: String, CodingKey { case role, content }

  struct Part: Decodable { let text: String? }

  // The content is a text, a list of parts, or null; the model reads only words.
  init(from decoder: Decoder) throws {
    let fields = try decoder.container(keyedBy: Field.self)
    role = try fields.decode(String.self, forKey: .role)
    if let whole = try? fields.decode(String.self, forKey: .content) {
      text = whole
    } else {
      let parts = (try? fields.decode([Part].self, forKey: .content)) ?? []
      text = parts.compactMap { $0.text }.joined(separator: "\n")
    }
  }
}

@main
struct Bridge {
  static func main() async {
    if CommandLine.arguments.contains("--check") {
      printLine(availability())
      return
    }
    let input = FileHandle.standardInput.readDataToEndOfFile()
    var streamed = false
    do {
      let request = try JSONDecoder().decode(ChatRequest.self, from: input)
      streamed = request.stream ?? false
      try await answer(request, streamed: streamed)
    } catch {
      let failure: [String: Any] = ["error": ["message": error.localizedDescription]]
      printLine(failure, prefix: streamed ? "data: " : "")
    }
  }

  static func availability() -> [String: Any] {
    switch SystemLanguageModel.default.availability {
    case .available:
      return ["available": true]
    case .unavailable(let reason):
      return ["available": false, "reason": String(describing: reason)]
    @unknown default:
      return ["available": false, "reason": "unknown"]
    }
  }

  static func answer(_ request: ChatRequest, streamed: Bool) async throws {
    // The last message is the question; everything before it is the talk until now.
    let question = request.messages.last?.text ?? ""
    let session = LanguageModelSession(transcript: transcript(of: request.messages.dropLast()))
    let options = GenerationOptions(maximumResponseTokens: request.max_tokens)

    if !streamed {
      let response = try await session.respond(to: question, options: options)
      let message = ["role": "assistant", "content": response.content]
      let choice: [String: Any] = ["index": 0, "message": message, "finish_reason": "stop"]
      printLine(["choices": [choice]])
      return
    }
    // Each snapshot holds the whole answer so far; only what is new is passed on.
    var said = ""
    for try await snapshot in session.streamResponse(to: question, options: options) {
      let text = snapshot.content
      // Bytes, since an accent that comes later changes the letter before it.
      guard text.utf8.starts(with: said.utf8), text.utf8.count > said.utf8.count else { continue }
      printChunk(["content": String(decoding: text.utf8.dropFirst(said.utf8.count), as: UTF8.self)])
      said = text
    }
    printChunk([:], finish: "stop")
    printText("data: [DONE]\n\n")
  }

  static func transcript(of messages: ArraySlice<Message>) -> Transcript {
    var entries: [Transcript.Entry] = []
    let instructions = messages.filter { $0.role == "system" }.map { $0.text }
    if !instructions.isEmpty {
      let segments = [segment(instructions.joined(separator: "\n\n"))]
      entries.append(.instructions(Transcript.Instructions(segments: segments, toolDefinitions: [])))
    }
    for message in messages where message.role != "system" {
      let segments = [segment(message.text)]
      if message.role == "assistant" {
        entries.append(.response(Transcript.Response(assetIDs: [], segments: segments)))
      } else {
        entries.append(.prompt(Transcript.Prompt(segments: segments)))
      }
    }
    return Transcript(entries: entries)
  }

  static func segment(_ text: String) -> Transcript.Segment {
    .text(Transcript.TextSegment(content: text))
  }

  static func printChunk(_ delta: [String: Any], finish: String? = nil) {
    let reason: Any = finish ?? NSNull()
    let choice: [String: Any] = ["index": 0, "delta": delta, "finish_reason": reason]
    printLine(["choices": [choice]], prefix: "data: ")
  }

  static func printLine(_ record: [String: Any], prefix: String = "") {
    guard let data = try? JSONSerialization.data(withJSONObject: record) else { return }
    printText(prefix + String(decoding: data, as: UTF8.self) + (prefix.isEmpty ? "\n" : "\n\n"))
  }

  // Written at once: what `print` buffers would reach the engine only at the end.
  static func printText(_ text: String) {
    FileHandle.standardOutput.write(Data(text.utf8))
  }
}
