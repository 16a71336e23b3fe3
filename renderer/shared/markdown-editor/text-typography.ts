import { InputRule } from '@tiptap/core';
import { Typography } from '@tiptap/extension-typography';

/** Looks back over closed code alone: what stands behind an open backtick becomes code itself. */
const OUTSIDE_CODE = '(?<=^(?:[^`]*`[^`]*`)*[^`]*)';

/** Curly quotes, dashes and signs while typing, but not in code that is still being typed. */
export const TextTypography = Typography.extend({
  addInputRules() {
    return (this.parent?.() ?? []).map((rule) =>
      rule.find instanceof RegExp
        ? new InputRule({ ...rule, find: new RegExp(`${OUTSIDE_CODE}(?:${rule.find.source})`) })
        : rule,
    );
  },
});
