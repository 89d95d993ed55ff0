import type { SVGRenderer } from './svg-renderer';

export type VectorNode = SVGGraphicsElement;

/** The nodes of one shape: one for each renderer that draws it, in the order of the panes. */
export class PathNodes {
  private readonly nodes = new Map<SVGRenderer, VectorNode>();

  add(node: VectorNode, renderer: SVGRenderer): void {
    this.nodes.set(renderer, node);
  }

  clear(): void {
    this.nodes.clear();
  }

  getPathNode(renderer: SVGRenderer): VectorNode | undefined {
    return this.nodes.get(renderer);
  }

  forEachNode(callback: (node: VectorNode, renderer: SVGRenderer) => void): void {
    this.nodes.forEach(callback);
  }

  addOrRemoveClass(name: string, add: boolean): void {
    this.forEachNode((node) => node.classList.toggle(name, add));
  }

  setCursorType(cursor: string): void {
    this.forEachNode((node) => (node.style.cursor = cursor));
  }
}
