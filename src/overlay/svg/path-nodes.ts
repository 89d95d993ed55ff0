import type { SVG } from './renderer';

export type VectorNode = SVGGraphicsElement;

/** The nodes of one shape: one for each renderer that draws it, in the order of the panes. */
export class PathNodeCollection {
  private readonly nodes = new Map<SVG, VectorNode>();

  add(node: VectorNode, renderer: SVG): void {
    this.nodes.set(renderer, node);
  }

  clear(): void {
    this.nodes.clear();
  }

  getPathNode(renderer: SVG): VectorNode | undefined {
    return this.nodes.get(renderer);
  }

  forEachNode(callback: (node: VectorNode, renderer: SVG) => void): void {
    this.nodes.forEach(callback);
  }

  addOrRemoveClass(name: string, add: boolean): void {
    this.forEachNode((node) => node.classList.toggle(name, add));
  }

  setCursorType(cursor: string): void {
    this.forEachNode((node) => (node.style.cursor = cursor));
  }
}
