import { isAction } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { findPlace, placeCaret } from './caret-place';
import { messageToGoTo, sheetNamesOf, withSheetName } from './named-sheets';
import { isAnswered, pressKey, untilNewsIsHere } from './nearby-text';
import {
  canBeginAgain,
  countSteps,
  deselects,
  effectOf,
  isChange,
  isObjectCommand,
  isStepBack,
  mayBeAstray,
  type ObjectState,
  repeatSteps,
  type Repetition,
  placesAfter,
  stepsOnOthers,
  withoutGone,
} from './object-steps';
import { isCopy } from './typed-text';
import { isUnshared, isUserKnown } from './witnesses';

/** What the user has done since the core and we were last at one, while nobody wrote. */
export interface ObjectWork {
  /** Selected then. */
  object: ObjectState | undefined;
  /** The same as the core had it last. */
  last?: ObjectState | undefined;
  /** The sheet or slide where that was. */
  sheetName: string;
  viewId: number;
  isAlone: boolean;
  steps: OutgoingMessage[];
  /** More was under way when this began, so that nobody knows what it is about. */
  isStrange: boolean;
  /** Selected when the document came back first. */
  returned?: { object: ObjectState | undefined };
  /** The core was led away from the slide that is shown. */
  hasLeft?: boolean;
  /** The core has got all objects that were to be inserted. */
  hasInserted?: boolean;
  /** The core has got all steps. */
  isComplete?: boolean;
  /** It is at none of the places where it may be, and nothing lies over them. */
  isGone?: boolean;
}

/** There is one, but nothing tells it from others. */
const unknownObject: ObjectState = {
  ...{ id: '', x: 0, y: 0, width: 0, height: 0, angle: 0 },
  lastHandle: undefined,
  isInText: false,
};

/**
 * Remembers which object is selected, and what the user has done to it since the core has told that. No caret leads back to
 * an object over a lost connection, but it can be clicked where it was, and known by its id.
 */
export class SelectedObject {
  private work: ObjectWork | undefined;

  constructor(private readonly map: Map) {}

  listen(signal: AbortSignal): void {
    // Comes with each object that the core tells of, and the next one may follow soon.
    const note = (): void => {
      if (this.work) this.work.hasInserted = this.hasInserted(this.work);
    };
    this.map.on('selectioncontent', note, signal);
  }

  /** The core has all that was done to it. */
  get isSettled(): boolean {
    return this.work === undefined;
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage): void {
    const { delivery } = app.socket!;
    // By then, the core has told of a caret, and has all that came before.
    if (ThisIsAMobileApp || delivery.isMute || findPlace(this.map)) this.work = undefined;
    else if (this.work || effectOf(message) !== 'none' || isCopy(message)) {
      if (this.work) this.work.hasInserted = !isInsertion(message) && this.hasInserted(this.work);
      const isFirst = !this.work;
      this.work ??= this.begin();
      this.work?.steps.push(withSheetName(this.map, message));
      if (isFirst && this.work) void this.settle(this.work);
    }
  }

  /** Of several, nobody knows which one the core has told of. */
  private hasInserted(work: ObjectWork): boolean {
    return work.hasInserted || (work.steps.filter(isInsertion).length === 1 && this.isOther(work));
  }

  /** The connection is lost. Undefined where the user writes, or is in a cell. */
  end(): ObjectWork | undefined {
    const work = this.work ?? this.begin();
    this.work = undefined;
    if (!work || findPlace(this.map)) return undefined;
    const { told } = this;
    if (told && told.id === work.object?.id) work.last = told;
    const { uncertainActions, uncertainCommands } = app.socket!.delivery;
    const uncertain = [...uncertainActions, ...uncertainCommands.map(({ message }) => message)];
    work.isComplete = uncertain.length === 0;
    const hasArrived = !uncertain.some(isInsertion);
    work.hasInserted ||= hasArrived;
    return hasArrived && this.isNew(work) ? { ...work, object: told, steps: [] } : work;
  }

  private begin(): ObjectWork | undefined {
    const { map } = this;
    const { docLayer: layer } = map;
    if (!layer || findPlace(map) || !map.isPermissionEdit()) return undefined;
    if (!layer.graphicSelection.isAny && !layer.slides) return undefined;
    const { viewId, selectedPart } = layer;
    const sheetName = sheetNamesOf(map)[selectedPart] ?? '';
    const { isSettled, isNewsHere } = app.socket!.delivery;
    // What the core has told last may be about another one.
    const told = isNewsHere ? this.told : unknownObject;
    const object = layer.graphicSelection.isAny || !isNewsHere ? (told ?? unknownObject) : undefined;
    const isStrange = !isSettled;
    return { object, sheetName, viewId, isAlone: map.isAlone, steps: [], isStrange };
  }

  /** Until all has arrived, and the core has told what came of it. */
  private async settle(work: ObjectWork): Promise<void> {
    let count = 0;
    while (count < work.steps.length) {
      // The message itself is sent first.
      await undefined;
      count = work.steps.length;
      await untilNewsIsHere();
    }
    if (this.work === work) this.work = undefined;
  }

  /** Of what the user has inserted last, the core has told that it is selected. */
  private isNew(work: ObjectWork): boolean {
    const last = work.steps.findLast((step) => effectOf(step) !== 'none');
    return this.isOther(work) && last !== undefined && isInsertion(last);
  }

  private isOther({ object }: ObjectWork): boolean {
    return this.told !== undefined && object !== unknownObject && this.told.id !== object?.id;
  }

  private get told(): ObjectState | undefined {
    return this.map.docLayer!.graphicSelection.state;
  }

  // ---- The document is back ---------------------------------------------------------------------------------

  /** Selects it again where the core has not kept that. */
  async findAgain(work: ObjectWork, waiting: readonly OutgoingMessage[], signal: AbortSignal): Promise<void> {
    if (!(await isAnswered())) return;
    await untilNewsIsHere();
    if (signal.aborted) return;
    const { map } = this;
    const { object, steps, sheetName } = work;
    const layer = map.docLayer!;
    work.returned ??= { object: this.told };
    // The core had yet to tell, and has kept it.
    const isKept = object === unknownObject && canBeginAgain(steps) && isUserKnown(map, work);
    if (isKept) work.object = this.told ?? object;
    if (!object?.id || !map.isPermissionEdit() || this.isThere(object) || this.isReplaced(work)) return;
    // A text has no parts with names.
    const part = sheetName ? sheetNamesOf(map).indexOf(sheetName) : layer.selectedPart;
    if (part !== layer.selectedPart) {
      // Only who has done something to it there needs to come back.
      const isWanted = [...steps, ...waiting.slice(0, countSteps(waiting))].some(isChange);
      if (part < 0 || !layer.slides || !isWanted) return;
      app.socket!.delivery.send(`setclientpart part=${part}`);
      work.hasLeft = true;
    }
    work.isGone = !mayBeAstray(steps);
    for (const state of placesAfter(work.last ?? object, steps)) {
      placeCaret({ part, ...layer.graphicSelection.middleOf(state) });
      await untilNewsIsHere();
      if (signal.aborted) return;
      // An empty box for text asks to be written in.
      if (layer.slides && findPlace(map)) {
        pressKey(VYNKey.ESCAPE);
        await untilNewsIsHere();
      }
      if (signal.aborted || this.isThere(object)) return;
      if (this.told) work.isGone = false;
    }
    // What lies there now is none of the user's business.
    if (this.told) pressKey(VYNKey.ESCAPE);
  }

  /** What is to be done before all else. That is taken out of `waiting`. */
  takeSteps(work: ObjectWork, waiting: OutgoingMessage[]): Repetition {
    const { object, steps } = work;
    const sent = steps.slice(0, countSteps(steps));
    const next = waiting.splice(0, countSteps(waiting));
    // Steps back are taken again after all others.
    // But where those have arrived, the others are undone.
    const isUndone = work.isComplete && sent.some(isStepBack);
    const before = isUndone ? [] : withoutGone(sent, !object).filter((step) => !isStepBack(step));
    // After other steps, nobody knows what is selected.
    const isLast = sent.length === steps.length;
    const following = isLast ? withoutGone([...before, ...next], !object).slice(before.length) : next;
    const again = this.repeat(work, before);
    const isFollowed = again.isHere && isLast && !sent.some(isStepBack);
    const [first = '', ...rest] = steps.slice(sent.length);
    const isSure = ![first, ...rest.filter(isObjectCommand), ...stepsOnOthers(steps)].some(isChange);
    const left = isFollowed ? following : following.filter((step) => !isChange(step));
    return {
      messages: this.onItsSlide(work, [...again.messages, ...left]),
      isSure: isSure && again.isSure && left.length === following.length,
    };
  }

  /** With `isHere`, what follows finds the same object selected as it would have then. */
  private repeat(work: ObjectWork, steps: OutgoingMessage[]): Repetition & { isHere: boolean } {
    const { map } = this;
    const { object, returned } = work;
    const isAlone = isUnshared(map, work);
    const insertion = steps.findIndex(isInsertion);
    const isKnown = isUserKnown(this.map, work);
    if (this.isReplaced(work)) {
      const isSure = !steps.slice(insertion + 1).some(isChange);
      return { messages: [], isSure, isHere: this.isThere(returned!.object!) };
    }
    if (insertion >= 0 && isKnown && this.isDeselected(work))
      return { messages: [], isSure: true, isHere: false };
    if (insertion >= 0 && work.hasInserted)
      return { messages: [], isSure: !steps.slice(insertion + 1).some(isChange), isHere: false };
    if (!map.isPermissionEdit() || (insertion >= 0 && !isKnown))
      return { messages: [], isSure: !steps.some(isChange), isHere: false };
    const [first, made] = insertion < 0 ? [steps, []] : [steps.slice(0, insertion), steps.slice(insertion)];
    if (object && !this.isThere(object)) {
      const isDeleted = first.some((step) => effectOf(step) === 'deletion');
      const isSure = isDeleted ? isKnown || (isAlone && work.isGone === true) : !steps.some(isChange);
      return { messages: isDeleted ? made : [], isSure, isHere: isDeleted };
    }
    const { messages, isSure } = repeatSteps(first, object, this.told, isAlone);
    return { messages: [...messages, ...made], isSure, isHere: true };
  }

  /** The core has gone there for it, and is to come back to the slide that is shown. */
  private onItsSlide(
    { object, sheetName, hasLeft }: ObjectWork,
    steps: OutgoingMessage[],
  ): OutgoingMessage[] {
    const { map } = this;
    const { slides, selectedPart } = map.docLayer!;
    const isShown = sheetNamesOf(map)[selectedPart] === sheetName;
    if (!slides || isShown || (steps.length === 0 && !hasLeft)) return steps;
    const way = object ? [] : [messageToGoTo(sheetName)];
    // An Undo leads to what it changes, and the page follows.
    const wayBack = isStepBack(steps.at(-1) ?? '')
      ? []
      : [withSheetName(map, `setclientpart part=${selectedPart}`)];
    return [...way, ...steps, ...wayBack];
  }

  private isThere({ id }: ObjectState): boolean {
    return this.told?.id === id;
  }

  /** Nothing else does that, so the click behind the steps has arrived. */
  private isDeselected({ object, returned, steps }: ObjectWork): boolean {
    const count = countSteps(steps);
    const isByClick = steps.length > count && !steps.slice(0, count).some(deselects);
    return isByClick && Boolean(object?.id && returned && !returned.object);
  }

  /** By one that the user has made, which has arrived. */
  private isReplaced(work: ObjectWork): boolean {
    const { object, returned, steps } = work;
    const isMade = steps.slice(0, countSteps(steps)).some(isInsertion);
    return (
      isMade && isUserKnown(this.map, work) && Boolean(returned?.object && returned.object.id !== object?.id)
    );
  }
}

function isInsertion(step: OutgoingMessage): boolean {
  return effectOf(step) === 'insertion';
}

/** What was sent last, without what is repeated for the selected object. */
export function withoutSteps(uncertain: readonly string[], { steps }: ObjectWork): string[] {
  const count = countSteps(steps);
  const actions = [...steps.keys()].filter((index) => isAction(steps[index]!));
  const firstInWork = uncertain.length - actions.length;
  return uncertain.filter((_action, index) => {
    const step = actions[index - firstInWork];
    return step === undefined || step >= count || isStepBack(steps[step]!);
  });
}
