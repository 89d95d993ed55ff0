import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type SampleCore, startSampleCore } from './main';
import { Key } from './protocol/keys';
import { keepPicture } from './shared/pictures';
import { TestSheet } from './sheets/test-sheet';
import { TestSlides } from './slides/test-slides';
import { TestPage } from './test-page';
import { TestText } from './text/test-text';

let documentsFolder: string;
let core: SampleCore;

/** 600 x 450 twips. */
function paintRed(): Buffer {
  const canvas = createCanvas(40, 30);
  const context = canvas.getContext('2d');
  context.fillStyle = '#ff0000';
  context.fillRect(0, 0, 40, 30);
  return canvas.toBuffer('image/png');
}

const red = paintRed();

beforeEach(async () => {
  documentsFolder = await mkdtemp(join(tmpdir(), 'pictures-'));
  core = await startSampleCore({ port: 0, documentsFolder, hasSamples: true });
});

afterEach(async () => {
  await core.close();
  await rm(documentsFolder, { recursive: true });
});

async function upload(name: string, childId: string, file: Buffer): Promise<number> {
  const form = new FormData();
  form.set('name', '17');
  form.set('childid', childId);
  form.set('file', new File([new Uint8Array(file)], 'any.png'));
  const document = encodeURIComponent(`${core.address}documents/${name}`);
  const address = `${core.address}mivo/${document}/insertfile?WOPISrc=${document}&compat=/ws`;
  return (await fetch(address, { method: 'POST', body: form })).status;
}

async function askForId(page: TestPage): Promise<string> {
  page.send('getchildid');
  return (await page.next('getchildid: id=')).text.split('=')[1]!;
}

/** Whether the beginning of the document shows the picture. */
async function showsRed(page: TestPage): Promise<boolean> {
  page.send(
    'tilecombine nviewid=0 part=0 width=256 height=256 tileposx=0 tileposy=0 tilewidth=14400 tileheight=14400',
  );
  const { image } = await page.next('tile: ');
  const canvas = createCanvas(256, 256);
  const context = canvas.getContext('2d');
  context.drawImage(await loadImage(image!), 0, 0);
  const { data } = context.getImageData(0, 0, 256, 256);
  return data.some((value, i) => i % 4 === 0 && value > 240 && data[i + 1]! < 20 && data[i + 2]! < 20);
}

test.each([
  ['a.text', 'graphic'],
  ['a.sheet', 'graphic'],
  ['a.slides', 'graphic'],
  ['a.drawing', 'graphic'],
  ['a.slides', 'selectbackground'],
])('%s takes a picture as %s, and keeps it in its file and in a PDF', async (name, type) => {
  await writeFile(join(documentsFolder, name), '');
  const page = await TestPage.open(core, name);
  expect(await showsRed(page)).toBe(false);
  expect(await upload(name, await askForId(page), red)).toBe(200);
  page.send(`insertfile name=17 type=${type}`);
  await page.next('statechanged: .vyn:ModifiedStatus=true');
  expect(await showsRed(page)).toBe(true);

  page.send('downloadas name=a.pdf id=export format=pdf options=');
  const [, id] = (await page.next('downloadas: id=export downloadid=')).text.split('downloadid=');
  const pdf = await fetch(`${core.address}mivo/${name}/download/${id}`);
  expect(Buffer.from(await pdf.arrayBuffer()).toString('latin1')).toContain('/Subtype /Image');

  page.send('save');
  await page.next('commandresult: ');
  await page.close();
  expect(await readFile(join(documentsFolder, name), 'utf8')).toContain(
    `"data:image/png;base64,${red.toString('base64')}"\n  }\n}\n`,
  );
  const others = await startSampleCore({ port: 0, documentsFolder });
  expect(await showsRed(await TestPage.open(others, name))).toBe(true);
  await others.close();
});

test('an id is good for one upload, and no file is taken that is no picture or too large', async () => {
  await writeFile(join(documentsFolder, 'a.text'), '');
  const page = await TestPage.open(core, 'a.text');
  const id = await askForId(page);
  expect(await upload('a.text', id, red)).toBe(200);
  expect(await upload('a.text', id, red)).toBe(404);
  expect(await upload('a.text', await askForId(page), Buffer.from('no picture'))).toBe(415);
  expect(await upload('a.text', await askForId(page), Buffer.alloc(31 * 1024 * 1024))).toBe(413);
  page.send('insertfile name=18 type=graphic');
  await page.next('error: cmd=insertfile');
});

test('an address that never ends sending gives no picture, and is left', async () => {
  let sentMegabytes = 0;
  const endless = createServer((_request, response) => {
    const block = Buffer.alloc(1024 * 1024);
    const send = (): void => {
      sentMegabytes += 1;
      response.write(block, (error) => error ?? send());
    };
    send();
  }).listen(0, '127.0.0.1');
  await once(endless, 'listening');
  const { port } = endless.address() as AddressInfo;
  const page = await TestPage.open(core, 'The roof garden.text');
  page.send(`insertfile name=${encodeURIComponent(`http://127.0.0.1:${port}/`)} type=graphicurl`);
  await page.next('error: cmd=insertfile kind=notfound');
  expect(sentMegabytes).toBeLessThan(100);
  const closed = once(endless, 'close');
  endless.close();
  await closed;
});

test('in a text, a picture is a letter with a frame that keeps its proportions', () => {
  const text = new TestText({ text: 'ab' });
  text.select('a|');
  text.session.insertPicture(text.view, keepPicture(red)!);
  const pictureOf = (): unknown =>
    (text.paragraphs[0]!.text as { picture?: object }[]).find(({ picture }) => picture)?.picture;
  expect(pictureOf()).toMatchObject({ width: 600, height: 450 });

  const { x, y } = text.session.layout.caretAt(1);
  text.send(`mouse type=buttondown x=${x + 200} y=${y + 100} count=1 buttons=1 modifier=0`);
  expect(text.view.caret).toMatchObject({ anchor: 1, offset: 2 });
  const to = JSON.stringify({
    HandleNum: { type: 'long', value: 8 },
    NewPosX: { type: 'long', value: x + 1200 },
    NewPosY: { type: 'long', value: y + 500 },
  });
  text.send(`.vyn:MoveShapeHandle ${to}`);
  expect(pictureOf()).toMatchObject({ width: 1200, height: 900 });
  text.send('.vyn:Cut', '.vyn:Undo', '.vyn:Undo');
  expect(pictureOf()).toMatchObject({ width: 600, height: 450 });
  const far = to.replaceAll(/"value":\d{3,}/g, '"value":90000');
  text.select('￼').send(`.vyn:MoveShapeHandle ${far}`);
  expect(text.session.partCount).toBe(1);
  text.send('.vyn:Undo');
  // Formats are taken away from letters, and a picture is none.
  text.send('.vyn:SelectAll', '.vyn:ResetAttributes');
  expect(pictureOf()).toMatchObject({ width: 600, height: 450 });
  text.send('.vyn:Undo', '.vyn:Undo');
  expect(text.session.text).toBe('ab');
});

test('pages hear once that a picture in a text is selected', async () => {
  const text = new TestText({ text: 'ab' });
  text.session.insertPicture(text.view, keepPicture(red)!);
  text.select('￼');
  const contexts = (): string[] => text.told.filter((message) => message.startsWith('context: '));
  await expect.poll(contexts).toEqual(['context: prosel Graphic']);
});

test('the frame of a picture goes also when the next key follows its last drag at once', async () => {
  const text = new TestText({ text: 'ab' });
  text.session.insertPicture(text.view, keepPicture(red)!);
  text.select('￼');
  await text.hear('graphicselection: ');
  text.send('.vyn:MoveShapeHandle {"HandleNum":{"type":"long","value":8}}').select('ab|');
  await text.hear('graphicselection: EMPTY');
});

test('in a sheet, a picture goes along with its cell and the arrow keys, and undoing leaves what others did to it', () => {
  const sheet = new TestSheet({ A1: 'x' });
  const other = sheet.join();
  const picture = () => sheet.sheet.properties.pictures[0];
  sheet.select('C5');
  sheet.session.insertPicture(sheet.view, keepPicture(red)!);
  sheet.session.edit(sheet.view, (editor) => editor.insertElements(sheet.sheet, 'rows', 0, 2));
  expect(picture()).toMatchObject({ cell: { column: 2, row: 6 }, x: 0, y: 0, width: 600 });
  sheet.send('.vyn:Undo');
  expect(picture()).toMatchObject({ cell: { column: 2, row: 4 } });

  sheet.send(`key type=input char=0 key=${Key.right}`);
  expect(picture()).toMatchObject({ x: 57, y: 0 });
  const moved = { ...picture()!, x: 40 };
  sheet.session.edit(other, (editor) => editor.setPicture(sheet.sheet, picture(), moved));
  sheet.send('.vyn:Undo');
  expect(picture()).toEqual(moved);
});

/** With the picture, or a drawn shape, selected. */
const holders: [name: string, open: () => TestText | TestSheet | TestSlides][] = [
  ['a picture in a text', () => withPicture(new TestText({ text: '' })).select('￼')],
  ['a picture in a sheet', () => withPicture(new TestSheet({ A1: 'x' }))],
  ['a picture on a slide', () => withPicture(new TestSlides(''))],
  ['a shape on a slide', () => new TestSlides('').send('.vyn:SymbolShapes.heart')],
];

function withPicture<User extends TestText | TestSheet | TestSlides>(user: User): User {
  user.session.insertPicture(user.view as never, keepPicture(red)!);
  return user;
}

test.each(holders)('%s can be pasted into any kind of document', (_name, open) => {
  const { clipboard } = open().send('.vyn:Copy').view;
  const paste = <User extends TestText | TestSheet | TestSlides>(user: User): User => {
    user.view.clipboard = new Map(clipboard);
    return user.send('.vyn:Paste') as User;
  };
  expect(paste(new TestText({ text: 'a' })).session.text).toBe('￼a');
  const sheet = paste(new TestSheet({ A1: 'x' }));
  expect(sheet.sheet.properties.pictures).toHaveLength(1);
  expect(sheet.texts('A1')).toEqual(['x']);
  expect(paste(new TestSlides('title')).session.slides[0]!.shapes).toHaveLength(2);
});
