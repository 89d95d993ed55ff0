/** Reads the look of what is drawn on the canvas from the style sheet, by way of an element that is never seen. */
export class StyleData {
  constructor(private readonly element: HTMLElement) {}

  getPropValue(name: string): string {
    return getComputedStyle(this.element).getPropertyValue(name);
  }

  /** Of a value such as "2px", too. */
  getIntPropValue(name: string): number {
    return Number.parseInt(this.getPropValue(name), 10);
  }

  getFloatPropValue(name: string): number {
    return Number.parseFloat(this.getPropValue(name));
  }
}
