import type { Component } from 'vue';

const modules = import.meta.glob<Component>('./stories/*.vue', { import: 'default' });

/** Every file of stories/ is one story, called as its file is. */
export const stories = Object.fromEntries(
  Object.entries(modules).map(([path, load]) => [path.replace(/^.*\/|\.vue$/g, ''), load]),
);
