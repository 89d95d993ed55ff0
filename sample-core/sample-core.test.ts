import { mkdir, mkdtemp, readdir, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { once } from 'node:events';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { loadImage } from '@napi-rs/canvas';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ControlClient } from './control-client';
import { type SampleCore, type SampleCoreOptions, startSampleCore } from './main';
import { TestPage } from './test-page';

let documentsFolder: string;
let core: SampleCore;
let control: ControlClient;

beforeEach(async () => {
  // The core writes down what goes wrong, and here that is most of it.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  documentsFolder = await mkdtemp(join(tmpdir(), 'sample-core-'));
  await writeFile(join(documentsFolder, 'a.txt'), 'one two\nthree');
  await start();
});

afterEach(async () => {
  await core.close();
  await rm(documentsFolder, { recursive: true });
});

async function start(options: Partial<SampleCoreOptions> = {}): Promise<void> {
  core = await startSampleCore({
    port: 0,
    documentsFolder,
    hasSamples: true,
    isControlled: true,
    ...options,
  });
  control = new ControlClient(core.address);
}

function readSaved(): Promise<string> {
  return readFile(join(documentsFolder, 'a.txt'), 'utf8');
}

test('a load is answered in the order that pages count on', async () => {
  const page = await TestPage.open(core, 'a.txt');
  await vi.waitFor(() => expect(page.texts.some((text) => text.startsWith('viewinfo:'))).toBe(true));
  const names = page.texts.map((text) => /^[a-z]+/.exec(text)?.[0]);
  expect(names.slice(0, names.indexOf('viewinfo') + 1)).toEqual(
    (
      'mivoserver qokitversion osinfo statusindicator statusindicator perm filemode wopi restricted ' +
      'statusindicatorstart statusindicatorsetvalue statusindicatorfinish clipboardkey lastmodtime status cursorvisible viewinfo'
    ).split(' '),
  );
  expect((await page.next('status: ')).text).toBe(
    'status: type=text parts=1 current=0 width=12240 height=15840 viewid=0 pagerectangles=0,0,12240,15840',
  );
});

test('typing moves the caret, changes the visible tiles, and reaches the disk on saving', async () => {
  const page = await TestPage.open(core, 'a.txt');
  page.send(
    'clientvisiblearea x=0 y=0 width=12000 height=7000 splitx=0 splity=0',
    'clientzoom tilepixelwidth=256 tilepixelheight=256 tiletwipwidth=3840 tiletwipheight=3840',
    'tilecombine nviewid=0 part=0 width=256 height=256 tileposx=0,3840 tileposy=0,0 tilewidth=3840 tileheight=3840',
  );
  await page.next('tile: ');
  const before = await page.next('tile: ');
  expect(before.text).toContain('tileposx=3840 tileposy=0 tilewidth=3840 tileheight=3840');

  page.send('key type=input char=0 key=1029\n', 'textinput id=0 text=%20%C3%A9%25%F0%9F%98%80');
  expect((await page.next('invalidatetiles: ')).text).toMatch(
    /^invalidatetiles: part=0 x=\d+ y=\d+ width=\d+ height=\d+$/,
  );
  expect((await page.next('invalidatecursor: ')).text).toMatch(
    /"viewId":"0","rectangle":"\d+, 1440, 0, \d+"/,
  );
  await page.next('statechanged: .vyn:ModifiedStatus=true');
  const after = await page.next('tile: ');
  const image = await loadImage(after.image ?? '');
  expect([image.width, image.height]).toEqual([256, 256]);

  page.send('removetextcontext id=0 before=1 after=1', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0');
  expect((await page.next('commandresult: ')).text).toContain('"success":true');
  expect(await readSaved()).toBe('one two é%three');
});

test('a failed save is told as failed, and the text is not lost', async () => {
  const page = await TestPage.open(core, 'a.txt');
  await control.disturb({ isSavingBroken: true });
  page.send('textinput id=0 text=zero', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0');
  expect((await page.next('commandresult: ')).text).toContain('"success":false');
  await page.next('error: cmd=storage kind=savefailed');
  await control.disturb({ isSavingBroken: false });
  await page.close();
  await vi.waitFor(async () => expect(await readSaved()).toBe('zeroone two\nthree'));
});

test('who finds the file changed by others decides which version stays', async () => {
  const page = await TestPage.open(core, 'a.txt');
  await page.next('status: ');
  const writeAsOthers = async (): Promise<void> => {
    await writeFile(join(documentsFolder, 'a.txt'), 'theirs');
    await utimes(join(documentsFolder, 'a.txt'), 1, 1);
  };
  await writeAsOthers();
  page.send('textinput id=0 text=ours', 'save');
  await page.next('error: cmd=storage kind=documentconflict');
  expect(await readSaved()).toBe('theirs');
  page.send('savetostorage force=1');
  await page.next('commandresult: {"command":"save","success":true');
  expect(await readSaved()).toBe('oursone two\nthree');

  await writeAsOthers();
  page.send('textinput id=0 text=!', 'save');
  await page.next('error: cmd=storage kind=documentconflict');
  page.send('closedocument');
  await page.next('close: documentconflict');
  page.send('key type=input char=0 key=1029\n', 'textinput id=0 text=!', 'save');
  await page.next('commandresult: {"command":"save","success":true');
  expect(await readSaved()).toBe('theirs!');
});

test('a document gets another name for all who have it open, and no file is replaced', async () => {
  await writeFile(join(documentsFolder, 'taken.txt'), 'other');
  const [ann, ben] = [await TestPage.open(core, 'a.txt'), await TestPage.open(core, 'a.txt')];
  for (const page of [ann, ben]) await page.next('status: ');
  ann.send('textinput id=0 text=New', 'renamefile filename=..%2Ftaken');
  await ann.next('error: cmd=storage kind=renamefailed');
  ann.send('renamefile filename=taken');
  for (const page of [ann, ben]) {
    await page.next(`renamefile: url=${core.address}documents/taken%202.txt filename=taken%202.txt`);
    expect((await page.next('wopi: ')).text).toContain('"BreadcrumbDocName":"taken 2.txt"');
  }
  ben.send('save');
  await ben.next('commandresult: {"command":"save","success":true');
  expect(await readFile(join(documentsFolder, 'taken 2.txt'), 'utf8')).toBe('Newone two\nthree');
  expect(await readFile(join(documentsFolder, 'taken.txt'), 'utf8')).toBe('other');
  // Under the old name one still gets to it.
  const late = await TestPage.open(core, 'a.txt');
  expect((await late.next('wopi: ')).text).toContain('"BreadcrumbDocName":"taken 2.txt"');
});

test('two users see each other, and one who lost the connection comes back to his place', async () => {
  const ann = await TestPage.open(core, 'a.txt', { startMs: 5000.4 });
  await ann.next('status: ');
  await ann.next('viewinfo: ');
  const ben = await TestPage.open(core, 'a.txt', { startMs: 6000 });
  expect((await ann.next('viewinfo: ')).text).toContain('"id":1');
  ann.send('key type=input char=0 key=1029\n');
  await ben.next('invalidateviewcursor: {"viewId":"0"');

  await control.dropConnections(0);
  await ben.next('viewinfo: [{"id":1,');
  ben.send('textinput id=0 text=and');
  const back = await TestPage.open(core, 'a.txt', { startMs: 5000.9 });
  expect((await back.next('status: ')).text).toContain('viewid=0');
  back.send('textinput id=0 text=!', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0');
  await back.next('commandresult: ');
  expect(await readSaved()).toBe('andone two!\nthree');
});

test('who came back while the old connection seemed alive comes back to his latest place the next time', async () => {
  await TestPage.open(core, 'a.txt', { startMs: 6000 });
  const come = (): Promise<TestPage> => TestPage.open(core, 'a.txt', { startMs: 5000 });
  const pages = [await come(), await come()];
  for (const page of pages) await page.next('status: ');
  for (const page of pages) await page.close();
  expect((await (await come()).next('status: ')).text).toContain('viewid=2');
});

test('what a dead connection still brings when its page is back is not written again', async () => {
  const dead = await TestPage.open(core, 'a.txt', { startMs: 5000 });
  await dead.next('status: ');
  dead.goDeaf();
  const back = await TestPage.open(core, 'a.txt', { startMs: 5000 });
  expect((await back.next('status: ')).text).toContain('viewid=0');
  dead.send('textinput id=0 text=Late');
  back.send('textinput id=0 text=Once', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0');
  await back.next('commandresult: ');
  expect(await readSaved()).toBe('Onceone two\nthree');
});

test('users see what the others select, and undo only what they did themselves', async () => {
  const ann = await TestPage.open(core, 'a.txt', { startMs: 5000 });
  await ann.next('viewinfo: ');
  const ben = await TestPage.open(core, 'a.txt');
  await ben.next('viewinfo: ');
  ann.send('mouse type=buttondown x=1450 y=1500 count=2 buttons=1 modifier=0');
  await ann.next('textselectionstart: 1440, 1440, 0, 360');
  const [, rectangle] = (await ann.next('textselection: ')).text.split(': ');
  const seen = `textviewselection: {"viewId":"0","part":"0","selection":"${rectangle}"}`;
  await ben.next(seen);
  await control.dropConnections(0);
  await ben.next('viewinfo: [{"id":1,');
  const back = await TestPage.open(core, 'a.txt', { startMs: 5000 });
  await ben.next('viewinfo: [{"id":0,');
  await ben.next(seen);

  back.send('textinput id=0 text=1', 'ping');
  await back.next('pong ');
  ben.send('textinput id=0 text=0', 'ping');
  await ben.next('pong ');
  back.send('vyn .vyn:Undo', 'vyn .vyn:Undo', 'save');
  await back.next('commandresult: ');
  expect(await readSaved()).toBe('0one two\nthree');
});

test('what is selected can be copied by all who may read, and made bold or cut by those who may edit', async () => {
  const path = join(documentsFolder, 'b.text');
  const paragraph = { style: 'Text body', text: 'three' };
  await writeFile(path, JSON.stringify({ paragraphs: [{ text: 'one two' }, paragraph] }));
  const writer = await TestPage.open(core, 'b.text');
  await writer.next('setpart: ');
  const reader = await TestPage.open(core, 'b.text', { parameters: 'permission=readonly' });
  await reader.next('setpart: ');
  reader.send('key type=input char=0 key=8704\n', 'vyn .vyn:Bold', 'vyn .vyn:Cut', 'vyn .vyn:Paste');
  await reader.next('statechanged: .vyn:Copy=enabled');
  reader.send('gettextselection mimetype=text/html');
  expect((await reader.next('textselectioncontent: ')).text).toContain('<p>one two</p>\n<p>three</p>');

  writer.send('key type=input char=0 key=13315\n', 'vyn .vyn:Bold');
  await writer.next('statechanged: .vyn:Bold=true');
  writer.send('gettextselection mimetype=text/html');
  expect((await writer.next('textselectioncontent: ')).text).toContain('<b>one </b></p>');
  writer.send('vyn .vyn:Cut', 'key type=input char=0 key=1029\n', 'vyn .vyn:Paste', 'save');
  await writer.next('textselection: EMPTY');
  await writer.next('commandresult: ');
  expect(JSON.parse(await readFile(path, 'utf8')).paragraphs).toEqual([
    { text: ['two', { bold: true, text: 'one ' }] },
    paragraph,
  ]);
});

test('a text can be downloaded as it is and as PDF, and saved under another name beside the old file', async () => {
  const page = await TestPage.open(core, 'a.txt');
  const download = async (format: string): Promise<Response> => {
    page.send(`downloadas name=a%20b.${format} id=export format=${format} options=`);
    const [, id] = (await page.next('downloadas: id=export downloadid=')).text.split('downloadid=');
    const document = encodeURIComponent(`${core.address}documents/a.txt`);
    return fetch(`${core.address}mivo/${document}/download/${id}?WOPISrc=${document}&compat=/ws`);
  };
  const same = await download('txt');
  expect(same.headers.get('content-disposition')).toBe("attachment; filename*=UTF-8''a%20b.txt");
  expect(await same.text()).toBe('one two\nthree');
  expect((await (await download('pdf')).text()).slice(0, 5)).toBe('%PDF-');
  for (const format of ['html', 'constructor']) {
    page.send(`downloadas name=a.${format} id=export format=${format} options=`);
    await page.next('error: cmd=downloadas kind=saveasfailed');
  }
  const reader = await TestPage.open(core, 'a.txt', { parameters: 'permission=view' });
  reader.send('saveas url=wopi:a_new.txt format= options=');
  await reader.next('error: cmd=saveas kind=saveasfailed');

  // The page goes on in the copy, so that keeps its format.
  for (const [wanted, name] of [
    ['a_new.txt', 'a_new.txt'],
    ['a_new.pdf', 'a_new 2.txt'],
  ] as const) {
    page.send(`saveas url=wopi:..%2F${wanted} format= options=`);
    const saved = encodeURIComponent(name);
    const answer = `saveas: url=${core.address}documents/${saved} filename=${saved}`;
    expect((await page.next('saveas: ')).text).toBe(answer);
    expect(await readFile(join(documentsFolder, name), 'utf8')).toBe('one two\nthree');
  }
});

const presentation = {
  slides: [
    {
      shapes: [
        { kind: 'title', x: 0, y: 0, width: 9000, height: 900, text: 'Night' },
        { kind: 'rectangle', x: 1000, y: 1000, width: 2000, height: 1000, fill: '#0f6cbd' },
      ],
    },
    { shapes: [{ kind: 'text', x: 100, y: 4000, width: 9000, height: 900, text: 'A night train' }] },
  ],
};

test('a shape of a slide is selected, moved, resized, turned, and saved, and others see its frame', async () => {
  await writeFile(join(documentsFolder, 'b.slides'), JSON.stringify(presentation));
  const ann = await TestPage.open(core, 'b.slides');
  expect((await ann.next('status: ')).text).toMatch(
    /^status: type=presentation parts=2 current=0 selectedparts=0 width=14400 height=8100 viewid=0\n\w+\n\w+$/,
  );
  const ben = await TestPage.open(core, 'b.slides');
  await ben.next('viewinfo: ');

  ann.send('mouse type=buttondown x=1500 y=1500 count=1 buttons=1 modifier=0');
  const selection = (await ann.next('graphicselection: ')).text.slice('graphicselection: '.length);
  const [x, y, width, height, angle, info] = JSON.parse(`[${selection}]`);
  expect([x, y, width, height, angle]).toEqual([1000, 1000, 2000, 1000, 0]);
  expect(info.handles.kinds.rectangle[8]).toEqual([{ id: 8, kind: 8, point: { x: 3000, y: 2000 } }]);
  await ben.next('graphicviewselection: {"viewId":"0","part":"0","selection":"1000, 1000, 2000, 1000"}');
  ann.send('rendershapeselection mimetype=image/svg+xml');
  expect((await ann.next('shapeselectioncontent: ')).text).toMatch(
    /^shapeselectioncontent: <svg [^]*#0F6CBD[^]*<\/svg>$/,
  );

  const long = (value: number): object => ({ type: 'long', value });
  const place = { TransformPosX: long(2000.4), TransformPosY: long(500) };
  const corner = { HandleNum: long(8), NewPosX: long(6000), NewPosY: long(2500) };
  const quarterTurn = {
    TransformRotationDeltaAngle: long(9000),
    TransformRotationX: long(4000),
    TransformRotationY: long(1500),
  };
  ann.send(`vyn .vyn:TransformDialog  ${JSON.stringify(place)}`);
  await ben.next('invalidatetiles: part=0 x=1000 y=500');
  await ann.next('graphicselection: 2000, 500, 2000, 1000, 0');
  ann.send(`vyn .vyn:MoveShapeHandle ${JSON.stringify(corner)}`);
  await ann.next('graphicselection: 2000, 500, 4000, 2000, 0');
  ann.send(`vyn .vyn:TransformDialog  ${JSON.stringify(quarterTurn)}`);
  await ann.next('graphicselection: 3000, -500, 2000, 4000, 9000');
  ann.send('vyn .vyn:Undo', 'save');
  await ann.next('commandresult: ');
  const saved = JSON.parse(await readFile(join(documentsFolder, 'b.slides'), 'utf8'));
  expect(saved.slides[0].shapes[1]).toEqual({
    ...presentation.slides[0]!.shapes[1],
    x: 2000,
    y: 500,
    width: 4000,
    height: 2000,
  });
});

test('a presentation that was damaged since it was open is refused, not overwritten', async () => {
  const path = join(documentsFolder, 'b.slides');
  await writeFile(path, JSON.stringify(presentation));
  const page = await TestPage.open(core, 'b.slides');
  await page.next('status: ');
  await page.close();
  await writeFile(path, '{');
  await utimes(path, 1, 1);
  for (let time = 0; time < 2; time += 1)
    await (await TestPage.open(core, 'b.slides')).next('error: cmd=load kind=faileddocloading');
});

test('who only reads slides has them below each other, and gets what changes there', async () => {
  await writeFile(join(documentsFolder, 'b.slides'), JSON.stringify(presentation));
  const reader = await TestPage.open(core, 'b.slides', { parameters: 'permission=readonly' });
  const writer = await TestPage.open(core, 'b.slides');
  await writer.next('viewinfo: ');
  // The second slide begins at 8400.
  reader.send('clientvisiblearea x=0 y=10000 width=3000 height=3000', 'ping');
  await reader.next('pong ');
  writer.send('setclientpart part=1', 'mouse type=buttondown x=500 y=4100 count=1 buttons=1 modifier=0');
  await writer.next('graphicselection: 100, 4000');
  writer.send('vyn .vyn:TransformDialog  {"TransformPosX":{"value":100},"TransformPosY":{"value":5000}}');
  await reader.next('invalidatetiles: part=1');
  expect((await reader.next('tile: ')).text).toContain(
    ' part=1 width=256 height=256 tileposx=0 tileposy=3840',
  );
});

test('a thumbnail shows a whole slide, and is told from tiles by its id', async () => {
  const page = await TestPage.open(core, 'The night train.slides');
  await page.next('status: ');
  page.send(
    'tile nviewid=0 part=2 width=180 height=101 tileposx=0 tileposy=0 tilewidth=14400 tileheight=8100 id=7 broadcast=no',
  );
  const { text, image } = await page.next('tile: ');
  expect(text).toContain(' part=2 width=180 height=101 ');
  expect(text).toContain(' id=7 ');
  expect((await loadImage(image ?? '')).width).toBe(180);
});

function search(text: string, more: Record<string, unknown> = {}): string {
  const values = Object.entries({ SearchString: text, ...more });
  const parameters = values.map(([name, value]) => [`SearchItem.${name}`, { type: 'any', value }]);
  return `vyn .vyn:ExecuteSearch ${JSON.stringify(Object.fromEntries(parameters))}`;
}

test('a search selects one place after the other, in both directions, and finds all at once', async () => {
  await writeFile(join(documentsFolder, 'a.txt'), 'a (x) b\nc (X) d\ne');
  const page = await TestPage.open(core, 'a.txt');
  await page.next('setpart: ');
  const find = async (more?: Record<string, unknown>): Promise<number[]> => {
    page.send(search('(x)', more));
    const answer = JSON.parse((await page.next('searchresultselection: ')).text.slice(23));
    await page.next('textselection: ');
    return answer.searchResultSelection.map(({ rectangles }: { rectangles: string }) =>
      Number(rectangles.split(', ')[1]),
    );
  };
  expect(await find({ SearchStartPointY: '1500' })).toEqual([1440]);
  expect(await find()).toEqual([1800]);
  expect(await find()).toEqual([1440]);
  expect(await find({ Backward: true })).toEqual([1800]);
  page.send('resetselection');
  expect(await find({ SearchStartPointY: 1900 })).toEqual([1800]);
  expect(await find({ Command: 1 })).toEqual([1440, 1800]);
  page.send(search('f'));
  expect((await page.next('searchnotfound: ')).text).toBe('searchnotfound: f');
});

test('a search in slides takes the page to the slide of what it finds', async () => {
  await writeFile(join(documentsFolder, 'b.slides'), JSON.stringify(presentation));
  const page = await TestPage.open(core, 'b.slides');
  await page.next('status: ');
  page.send(search('night'));
  expect((await page.next('searchresultselection: ')).text).toContain('{"part":"0","rectangles":"0, 0, ');
  page.send(search('night'));
  await page.next('setpart: 1');
  expect((await page.next('searchresultselection: ')).text).toContain('{"part":"1","rectangles":"');
  await page.next('textselection: ');
  page.send('gettextselection mimetype=text/html');
  expect((await page.next('textselectioncontent: ')).text).toContain('<p>night</p>');
});

test("a folder of one's own gets no samples, and the list offers what is in it and nothing else", async () => {
  const folder = join(documentsFolder, 'mine');
  await mkdir(folder);
  await writeFile(join(folder, 'b.txt'), '');
  await core.close();
  await start({ documentsFolder: folder, hasSamples: false });
  const list = await (await fetch(core.address)).text();
  expect(Array.from(list.matchAll(/href="(\/[^"]*)"><strong>/g), ([, address]) => address)).toEqual([
    '/open/b.txt',
  ]);
  expect(await readdir(folder)).toEqual(['b.txt']);
});

test('a text of any length is written when someone opens it, and tells who scrolls the page', async () => {
  const page = await TestPage.open(core, '12 pages.txt');
  expect((await page.next('status: ')).text).toContain(' parts=12 ');
  page.send('setpage page=11');
  await page.next('setpart: 11');
  page.send('clientvisiblearea x=0 y=50000 width=12000 height=7000');
  await page.next('setpart: 3');
  await page.next('statechanged: .vyn:StatePageNumber=Page 4 of 12');
});

test('while a user is away, changes wait, and come together when he is back', async () => {
  const away = await TestPage.open(core, 'a.txt');
  await away.next('setpart: ');
  away.send('userinactive');
  const busy = await TestPage.open(core, 'a.txt');
  await busy.next('status: ');
  busy.send('textinput id=0 text=a');
  await busy.next('invalidatetiles: ');
  busy.send('textinput id=0 text=b');
  await busy.next('invalidatetiles: ');
  expect(away.texts.filter((text) => text.startsWith('invalidate'))).toEqual([]);
  away.send('useractive', 'ping');
  await away.next('invalidatetiles: ');
  await away.next('pong ');
  expect(away.texts.filter((text) => text.startsWith('invalidatetiles'))).toEqual([]);
});

test.each([
  ['Refused.txt', '', 'error: cmd=load kind=faileddocloading'],
  ['Password to view.txt', '', 'error: cmd=load kind=passwordrequired:to-view'],
  ['Password to view.txt', ' password=wrong', 'error: cmd=load kind=wrongpassword'],
  ['Password to view.txt', ' password=secret', 'perm: edit'],
  ['Read only.txt', '', 'perm: readonly'],
  ['Still closing.txt', '', 'error: cmd=load kind=docunloading'],
  ['missing.txt', '', 'error: cmd=load kind=faileddocloading'],
  ['../a.txt', '', 'error: cmd=load kind=faileddocloading'],
  ['..\\a.txt', '', 'error: cmd=load kind=faileddocloading'],
])('"%s" with the load fields "%s" answers "%s"', async (name, load, expected) => {
  const page = await TestPage.open(core, name, { load });
  expect((await page.next(expected)).text).toBe(expected);
});

test('whoever cancels the password to edit may read, and nothing that he sends changes the text', async () => {
  const first = await TestPage.open(core, 'Password to edit.txt', { startMs: 1 });
  await first.next('error: cmd=load kind=passwordrequired:to-modify');
  const second = await TestPage.open(core, 'Password to edit.txt', { startMs: 1 });
  await second.next('perm: readonly');
  await second.next('setpart: ');
  second.send('textinput id=0 text=a', 'key type=input char=13 key=1280\n', 'save force=1', 'ping');
  await second.next('pong ');
  expect(second.texts).toEqual([]);
});

test('connections need the token when there is one, and pages of other servers get none', async () => {
  await core.close();
  await start({ accessToken: 'a+b' });
  const stranger = await TestPage.open(core, 'a.txt', { parameters: 'access_token=a' });
  await stranger.next('error: cmd=internal kind=unauthorized');
  const guest = await TestPage.open(core, 'a.txt', { parameters: 'access_token=a%2Bb' });
  await guest.next('status: ');
  const post = async (path: string, origin: string): Promise<number> =>
    (await fetch(core.address + path, { method: 'POST', headers: { Origin: origin } })).status;
  expect(await post('browser/x/app.html', 'null')).toBe(200);
  for (const path of ['browser/x/app.html', 'mivo/x/app.html', 'browser/x/logging.html'])
    expect(await post(path, 'http://evil.example')).toBe(403);
  for (const headers of [{ Origin: 'http://evil.example' }, { Host: 'evil.example' }])
    await expect(TestPage.open(core, 'a.txt', { headers })).rejects.toThrow('403');
});

test('who asks for the page of an old version gets the current one, with the token that a form has posted', async () => {
  const body = new URLSearchParams({ access_token: 'a+b' });
  const page = await fetch(`${core.address}browser/old/app.html?WOPISrc=a%2Fb`, { method: 'POST', body });
  const version = (await readFile('dist/version.txt', 'utf8')).trim();
  expect(page.url).toBe(`${core.address}browser/${version}/app.html?WOPISrc=a%2Fb`);
  expect(await page.text()).toContain('"accessToken":"a+b"');
});

test('a refused connection that breaks off leaves the core running', async () => {
  const { hostname, host, port } = new URL(core.address);
  const stranger = connect(Number(port), hostname);
  const request = ['GET /mivo/a/ws/ws HTTP/1.1', `Host: ${host}`, 'Origin: http://evil.example'];
  stranger.write([...request, 'Connection: Upgrade', 'Upgrade: websocket', '', ''].join('\r\n'));
  await once(stranger, 'data');
  stranger.resetAndDestroy();
  await once(stranger, 'close');
  const page = await TestPage.open(core, 'a.txt');
  await page.next('status: ');
});

test('the polling channel carries messages in order, also when requests overtake each other', async () => {
  const channel = `${core.address}mivo/${encodeURIComponent(`${core.address}documents/a.txt?`)}/ws/ws`;
  const post = async (path: string, body = ''): Promise<string> => {
    const response = await fetch(`${channel}/${path}`, { method: 'POST', body });
    return response.ok ? response.text() : String(response.status);
  };
  const session = await post('open/open/0');
  const record = (serial: number, text: string): string =>
    `B0x${serial}\n0x${text.length.toString(16)}\n${text}\n`;
  await post(`${session}/write/3`, record(2, 'textinput id=0 text=2') + record(3, 'save'));
  expect(await post(`${session}/write/2`, record(0, 'load url=a') + record(1, 'textinput id=0 text=1'))).toBe(
    '',
  );
  await vi.waitFor(async () => expect(await readSaved()).toBe('12one two\nthree'));

  const answers = await post(`${session}/write/4`);
  expect(answers).toMatch(/^T0x1\n0x[0-9a-f]+\nqokitversion .*\nT0x2\n/);
  await post(`${session}/close/4`);
  expect(await post(`${session}/write/4`)).toBe('404');
});

test('a clipboard takes content and gives it back to those who know its key, and pasting puts it into the text', async () => {
  const page = await TestPage.open(core, 'a.txt');
  const { Id } = JSON.parse((await page.next('mivoserver ')).text.slice('mivoserver '.length));
  const key = (await page.next('clipboardkey: ')).text.split(' ')[1];
  const document = encodeURIComponent(`${core.address}documents/a.txt`);
  const clipboard = `${core.address}mivo/clipboard?WOPISrc=${document}&ServerId=${Id}&ViewId=0&Tag=`;

  const content = 'text/plain\n5\na\r\nbc\ntext/html\n8\n<b>a</b>\n';
  const form = new FormData();
  form.set('file', new Blob([content]));
  expect((await fetch(clipboard + key, { method: 'POST', body: form })).status).toBe(200);
  expect(await (await fetch(clipboard + key)).text()).toBe(content);
  expect(await (await fetch(`${clipboard}${key}&MimeType=text/html`)).text()).toBe('<b>a</b>');
  expect((await fetch(`${clipboard}guess`)).status).toBe(404);

  page.send('vyn .vyn:Paste', 'save');
  await page.next('commandresult: ');
  expect(await readSaved()).toBe('a\nbcone two\nthree');
});

test('the app page comes with its variables, and its resources last and are compressed', async () => {
  const response = await fetch(`${core.address}open/a.txt?lang=de&pageVariables={"tileSize":512}`);
  const { searchParams } = new URL(response.url);
  expect(searchParams.get('WOPISrc')).toBe(`${core.address}documents/a.txt`);
  expect(searchParams.get('lang')).toBe('de');
  const html = await response.text();
  expect(html).toContain(`"host":"${core.address.replace('http', 'ws').slice(0, -1)}"`);
  expect(html).toContain('"tileSize":512');
  expect(response.headers.get('cache-control')).toBe('no-store');

  const script = await fetch(new URL('bundle.js', response.url));
  expect(script.headers.get('cache-control')).toContain('immutable');
  expect(script.headers.get('content-encoding')).not.toBeNull();
  for (const path of ['..%2fversion.txt', '..%2f..%2fpackage.json', 'missing.js'])
    expect((await fetch(new URL(path, response.url))).status).toBe(404);
});

test('the control road steers the core, and is closed unless it was asked for', async () => {
  const page = await TestPage.open(core, 'a.txt');
  await page.next('status: ');
  expect((await control.received('load ')).map(({ document, viewId }) => ({ document, viewId }))).toEqual([
    { document: 'a.txt', viewId: -1 },
  ]);
  await control.push('windowpaint: id=1', new Uint8Array([10, 255]));
  expect((await page.next('windowpaint: ')).image).toEqual(Buffer.from([10, 255]));
  await control.disturb({ isRefusing: true });
  await expect(TestPage.open(core, 'a.txt')).rejects.toThrow('503');
  await control.disturb({ isRefusing: false });
  await control.changeIdentity({ Version: '2.0' });
  const other = await TestPage.open(core, 'a.txt');
  expect((await other.next('mivoserver ')).text).toContain('"Version":"2.0"');
  await other.next('status: ');
  other.send('textinput id=0 text=!', 'ping');
  await other.next('pong ');
  await control.closeDocuments();
  expect(await readSaved()).toBe('!one two\nthree');
  // In the document from before, the first two places are taken.
  const anew = await TestPage.open(core, 'a.txt');
  expect((await anew.next('status: ')).text).toContain('viewid=0');

  await core.close();
  await start({ isControlled: false });
  await expect(control.received()).rejects.toThrow('404');
});
