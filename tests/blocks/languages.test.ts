import { afterAll, expect, test } from "vitest";
import "../../src/blocks_vertical/default_toolbox";
import { Msg } from "../../src/core/base/msg";
import { ZorbicMsgs } from "../../src/core/base/zorbic_msgs";
import type { FieldDropdown } from "../../src/core/fields/field_dropdown";
import { Blocks } from "../../src/core/model/blocks";
import { Workspace } from "../../src/core/model/workspace";
import { englishMessages } from "../../src/msg/messages";
import "../../src/msg/zorbic_msgs";
import { describeBlock } from "./describe_block";

Object.assign(Msg, englishMessages);
const workspace = new Workspace();
afterAll(() => ZorbicMsgs.setLocale("en"));

/** What a project keeps of a block: the names of its slots and fields, in any order. */
function partsOf(type: string): string {
  const { inputList } = workspace.newBlock(type);
  const names = inputList.flatMap((input) => [input.name, ...input.fieldRow.map(({ name }) => name)]);
  return names.filter(Boolean).sort().join();
}

test("every block has the same slots and fields in every language, so that projects open in all", () => {
  const types = Object.keys(Blocks);
  const inEnglish = types.map((type) => `${type}: ${partsOf(type)}`);
  for (const code of Object.keys(ZorbicMsgs.locales)) {
    ZorbicMsgs.setLocale(code);
    expect(
      types.map((type) => `${type}: ${partsOf(type)}`),
      code,
    ).toEqual(inEnglish);
  }
});

test.each([
  ["tr", "data_insertatlist: stack (ITEM) i [LIST] in (INDEX) pozisyonuna ekle"],
  ["es", "operator_contains: Boolean ¿ (STRING2) está en (STRING1) ?"],
  ["es-419", "operator_contains: Boolean ¿ (STRING1) contiene (STRING2) ?"],
  ["rap", "sensing_setdragmode: stack haka tano: e [DRAG_MODE] mo haka makenu"],
  ["ja", "control_stop: cap \u3000 [STOP_OPTION]"],
])("in %s the parts stand in the language's own order: %s", (code, block) => {
  ZorbicMsgs.setLocale(code);
  expect(describeBlock(workspace.newBlock(block.split(":")[0]))).toBe(block);
});

test.each([
  ["rap", "sensing_setdragmode", "DRAG_MODE", ["riva ro", "ko tano"]],
  [
    "ja",
    "control_stop",
    "STOP_OPTION",
    ["すべてを止める", "このスクリプトを止める", "スプライトの他のスクリプトを止める"],
  ],
  ["lt", "event_whenkeypressed", "KEY_OPTION", [expect.any(String), "\u2B06\uFE0F"]],
  ["km", "event_whenkeypressed", "KEY_OPTION", [expect.any(String), expect.stringMatching(/\u200B.*\u200B/)]],
])("the menus of %s in %s keep their signs", (code, type, name, texts) => {
  ZorbicMsgs.setLocale(code);
  const options = (workspace.newBlock(type).getField(name) as FieldDropdown).getOptions();
  expect(options.slice(0, texts.length).map(([text]) => text)).toEqual(texts);
});
