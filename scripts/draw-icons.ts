// Draws the app's icons from their SVG originals: `npx tsx scripts/draw-icons.ts`.
import { chromium, type Page } from 'playwright-core';
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { requireChromium } from '../dev/chromium.mjs';
import { root } from './paths';

const folder = path.join(root, 'assets/images');
const iconSizes = [16, 24, 32, 48, 64, 128, 256];

const browser = await chromium.launch({ executablePath: requireChromium() });
const page = await browser.newPage();

const icons: { size: number; image: Buffer }[] = [];
for (const size of iconSizes) icons.push({ size, image: await draw(page, 'icon.svg', size) });
save('iconset.ico', iconFile(icons));
save('icon.icns', await macIconFile());
save('title-icon.png', await draw(page, 'icon.svg', 512));
save('tray-macTemplate.png', await draw(page, 'tray-mac.svg', 16));
save('tray-macTemplate@2x.png', await draw(page, 'tray-mac.svg', 32));
await browser.close();

async function draw(target: Page, file: string, size: number): Promise<Buffer> {
  await target.setViewportSize({ width: size, height: size });
  const svg = readFileSync(path.join(folder, file), 'utf8');
  await target.setContent(`<style>body{margin:0}svg{display:block;width:${size}px}</style>${svg}`);
  return await target.screenshot({ omitBackground: true });
}

/** A Windows icon file: a directory of images, each a PNG of its own size. */
function iconFile(images: { size: number; image: Buffer }[]): Buffer {
  const header = Buffer.alloc(6 + 16 * images.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(images.length, 4);
  let offset = header.length;
  images.forEach(({ size, image }, index) => {
    const entry = 6 + 16 * index;
    // 256 does not fit in a byte and is written as 0.
    header.writeUInt8(size % 256, entry);
    header.writeUInt8(size % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(image.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += image.length;
  });
  return Buffer.concat([header, ...images.map(({ image }) => image)]);
}

/** A macOS icon file: a row of PNG images, each behind the name that its size has there. */
async function macIconFile(): Promise<Buffer> {
  const names: [name: string, size: number][] = [
    ['icp4', 16],
    ['icp5', 32],
    ['ic07', 128],
    ['ic08', 256],
    ['ic09', 512],
    // For dense screens, by the size that they are shown in.
    ['ic11', 32],
    ['ic12', 64],
    ['ic13', 256],
    ['ic14', 512],
    ['ic10', 1024],
  ];
  const images: Buffer[] = [];
  for (const [name, size] of names) {
    const image = await draw(page, 'icon.svg', size);
    images.push(block(name, image));
  }
  return block('icns', Buffer.concat(images));
}

function block(name: string, content: Buffer): Buffer {
  const header = Buffer.alloc(8);
  header.write(name, 'latin1');
  header.writeUInt32BE(header.length + content.length, 4);
  return Buffer.concat([header, content]);
}

function save(name: string, bytes: Buffer): void {
  writeFileSync(path.join(folder, name), bytes);
}
