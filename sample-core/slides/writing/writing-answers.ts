import { Key, letterKey, parseKey } from '../../protocol/keys';
import { OfficeCommand } from '../../protocol/office-command';
import { Request } from '../../protocol/request';
import type { Incoming } from '../../shared/answers';
import { contains, type Point } from '../../shared/placement';
import { idOf } from '../identities';
import { isHit } from '../outline';
import type { SlideSession } from '../slide-session';
import { takesText, toLayout } from '../slide-text';
import type { SlideView } from '../slide-view';
import { isEmpty, isTable } from '../text-content';
import { ShapeWriting } from './shape-writing';
import { runInText } from './writing-commands';

type SlideIncoming = Incoming<SlideSession, SlideView>;

/** Lets a request act on the text of the selected shape. False for one that is about something else. */
export function answerInText(incoming: SlideIncoming): boolean {
  const { session, view } = incoming;
  followShape(session, view);
  const isDone = answerRequest(incoming);
  if (isDone) takeText(session, view);
  return isDone;
}

function answerRequest(incoming: SlideIncoming): boolean {
  const { request, view } = incoming;
  switch (request.name) {
    case 'vyn':
      return runCommand(incoming);
    case 'mouse':
      return pressMouse(incoming);
    case 'key':
      return pressKey(incoming);
    case 'textinput':
      if (request.numberOf('id') !== 0 || !request.textOf('text')) return false;
      openFound(incoming);
      if (!view.selectedShape) selectEmptyBox(incoming.session, view);
      return begin(incoming) && pass(incoming);
    case 'dialogevent':
      return Boolean(view.writing?.writer.dialogs.has(Number.parseInt(request.rest, 10))) && pass(incoming);
    case 'paste':
      // A picture stands beside the text.
      return (
        Boolean(view.writing?.isOpen) && !request.textOf('mimetype').startsWith('image/') && pass(incoming)
      );
    case 'resetselection':
      return openFound(incoming) && pass(incoming);
    case 'removetextcontext':
    case 'selecttext':
    case 'gettextselection':
      return Boolean(view.writing?.isOpen) && pass(incoming);
    default:
      return false;
  }
}

/** Keeps to the shape that is selected, wherever it is now and whatever others do to it. */
export function followShape(session: SlideSession, view: SlideView): void {
  const shape = session.shapeSelectedIn(view);
  const slideColour = session.slides[view.part]?.color;
  if (!shape || !takesText(shape) || view.permission !== 'edit') endWriting(view);
  else if (view.writing?.id === idOf(shape)) view.writing.follow(shape, slideColour);
  else {
    endWriting(view);
    const { file } = session;
    const onUpdate = (): void => session.update();
    view.writing = new ShapeWriting(shape, { file, slideColour, onUpdate }, view);
  }
}

/** Lets the user write at once in a shape that has just been made for it. */
export function openText(session: SlideSession, view: SlideView): void {
  followShape(session, view);
  if (view.writing) view.writing.isOpen = true;
}

function endWriting(view: SlideView): void {
  for (const dialog of [...(view.writing?.writer.dialogs.values() ?? [])]) dialog.close();
  view.writing = undefined;
}

/** Puts what has been written into the shape. */
export function takeText(session: SlideSession, view: SlideView): void {
  const { writing, selectedShape } = view;
  const text = writing?.takeChanges();
  // With its last cell, a table is gone.
  if (selectedShape && text === '' && isTable(session.shapeSelectedIn(view)?.text))
    session.edit(view, (editor) => editor.removeShape(selectedShape));
  else if (writing && text !== undefined)
    session.changeShape(view, (shape) => ({ ...shape, text }), writing.lastEdit, writing.changeStart);
  session.update();
}

/** Who begins to write on a new slide means its title. */
export function selectEmptyBox(session: SlideSession, view: SlideView): void {
  const { shapes } = session.slides[view.part]!;
  const index = shapes.findIndex((shape) => shape.placeholder && isEmpty(shape));
  if (index < 0) return;
  session.select(view, index);
  followShape(session, view);
}

/** Who has searched goes on at the word that was found. */
function openFound({ session, view }: SlideIncoming): boolean {
  const { found } = view;
  if (!found || view.permission !== 'edit') return false;
  session.select(view, found.index);
  openText(session, view);
  if (!view.writing) return false;
  view.writing.writer.caret = { anchor: found.start, offset: found.end };
  return true;
}

/** With the caret behind all that is there. */
function begin({ view }: SlideIncoming): boolean {
  const { writing } = view;
  if (!writing) return false;
  if (writing.isOpen) return true;
  writing.isOpen = true;
  writing.writer.caret = { ...writing.writer.caret, anchor: undefined, offset: writing.text.length };
  return true;
}

function pass({ request, attachment, view }: SlideIncoming): boolean {
  void view.writing?.answer(view.writing.writer, request, attachment);
  return true;
}

function runCommand(incoming: SlideIncoming): boolean {
  const { request, view } = incoming;
  const command = new OfficeCommand(request.rest);
  const { name } = command;
  // Not the shape that one writes in.
  if (name === '.vyn:Delete' && view.writing?.isOpen)
    return pass({ ...incoming, request: new Request(`key type=input char=0 key=${Key.delete}`) });
  if (!runInText(view, name.replace('.vyn:', ''), command)) return false;
  view.send(`vyncommandresult: ${JSON.stringify({ commandName: name, success: true })}`);
  return true;
}

function pressKey(incoming: SlideIncoming): boolean {
  const { request, session, view } = incoming;
  const { writing } = view;
  const { code, withControl } = parseKey(request.numberOf('key'));
  if (!writing || request.textOf('type') !== 'input') return false;
  // These lead to the next text, and to a new slide.
  if ((code === Key.enter || code === letterKey('M')) && withControl) return false;
  if (writing.isOpen && code === Key.escape) {
    closeText(session, view);
    return true;
  }
  if (writing.isOpen) return pass(incoming);
  if (code === Key.f2 || code === Key.enter) return begin(incoming);
  const isLetter = request.numberOf('char') >= 32 && !withControl;
  return isLetter && begin(incoming) && pass(incoming);
}

/** The shape stays selected, and with it all of its text. */
function closeText(session: SlideSession, view: SlideView): void {
  const { writing } = view;
  if (!writing) return;
  writing.isOpen = false;
  writing.writer.caret = { anchor: 0, offset: writing.text.length };
  // Its preview shows the text as it was.
  view.repeat('shape');
  session.update();
}

function pressMouse(incoming: SlideIncoming): boolean {
  const { request, session, view } = incoming;
  if (view.showsAllSlides) return false;
  const type = request.textOf('type');
  const point = { x: request.numberOf('x'), y: request.numberOf('y') };
  const isPress = type === 'buttondown' && request.numberOf('buttons') === 1;
  const isOpening = isPress && (request.numberOf('count') === 2 || isOnEmptyBox(session, view, point));
  if (isOpening && !(view.writing?.isOpen && isOnSelected(session, view, point))) {
    if (!isOnSelected(session, view, point)) {
      session.selectAt(view, point);
      followShape(session, view);
    }
    if (!view.writing) return false;
    view.grip = undefined;
    view.writing.isOpen = true;
    // It only opens the text. The next one selects a word.
    return passMouse(incoming, point, 1);
  }
  const { writing } = view;
  if (!writing?.isOpen) return false;
  if (type === 'buttondown') writing.isPressed = isOnSelected(session, view, point);
  if (!writing.isPressed) return false;
  const isDone = passMouse(incoming, point, request.numberOf('count'));
  if (type === 'buttonup') writing.isPressed = false;
  return isDone;
}

/** These ask for a text, so one click does. */
function isOnEmptyBox(session: SlideSession, view: SlideView, point: Point): boolean {
  const shape = session.slides[view.part]?.shapes.findLast((other) => isHit(other, point));
  return shape?.placeholder !== undefined && isEmpty(shape);
}

function isOnSelected(session: SlideSession, view: SlideView, point: Point): boolean {
  const shape = session.shapeSelectedIn(view);
  return shape !== undefined && contains(shape, point);
}

function passMouse(incoming: SlideIncoming, point: Point, count: number): boolean {
  const { request, session, view } = incoming;
  const shape = session.shapeSelectedIn(view);
  if (!view.writing || !shape) return false;
  const { x, y } = toLayout(shape, view.writing.placed, point);
  const [type, buttons, modifier] = ['type', 'buttons', 'modifier'].map((key) => request.textOf(key));
  const inText = `mouse type=${type} x=${x} y=${y} count=${count} buttons=${buttons} modifier=${modifier}`;
  return pass({ ...incoming, request: new Request(inText) });
}
