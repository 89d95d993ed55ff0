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

  addClass(name: string): void {
    this.forEachNode((node) => node.classList.add(name));
  }

  setCursorType(cursor: string): void {
    this.forEachNode((node) => (node.style.cursor = cursor));
  }
}
