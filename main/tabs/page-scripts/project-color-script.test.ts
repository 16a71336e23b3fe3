// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { PROJECT_SCRIPT } from './project-color-script';

const header = (color: string): string => `
  <header><i data-identifier="project-icon" style="background-color: ${color}"></i>
    <div><div><b data-identifier="project-toolbar-button-add"></b></div></div></header>`;
const classic = (color: string): string =>
  `<div class="w-toolbar pageHeader"><b style="--bg-color: ${color}"></b></div>`;

it.each([
  ['/app/projects/12', header('rgb(255, 0, 16)'), '#ff0010'],
  ['/app/projects/12', header('rgba(0, 0, 0, 0)'), null],
  ['/app/tasks/7', classic('#ABC'), '#aabbcc'],
  ['/app/tasks/7', classic('#A0B1C2'), '#a0b1c2'],
  ['/app/tasks/7', classic('#abcd'), null],
])('reads on %s %s the colour %s', (path, markup, color) => {
  window.history.replaceState(null, '', path);
  document.body.innerHTML = markup;
  expect(window.eval(PROJECT_SCRIPT)).toEqual({ isProjectPage: true, color });
});

it.each([
  ['/app/projects/12', true],
  ['/#/projects/12?tab=list', true],
  ['/app/tasks?projectId=12', true],
  ['/app/projects/new', false],
  ['/app/projects/12th', false],
])('knows whether %s is a project: %s', (path, isProjectPage) => {
  window.history.replaceState(null, '', path);
  document.body.innerHTML = '';
  expect(window.eval(PROJECT_SCRIPT)).toEqual({ isProjectPage, color: null });
});
