import { CanvasSection } from '../canvas/canvas-section';
import { CSections } from '../canvas/sections-table';
import type { Comments } from './comments';

/** Colours the text that comments are about, right over the tiles, which also show it in the frames of a zoom. */
export class CommentMarks extends CanvasSection {
  override boundToSection = CSections.Tiles.name;
  override interactable = false;

  constructor(private readonly comments: Comments) {
    super(CSections.CommentMarks);
  }

  override onDraw(): void {
    const { docLayer, list } = this.comments;
    const { painter } = docLayer;
    // Until the tiles are there, the last frame of the zoom stays, and the marks in it.
    if (!docLayer.isText() || painter.waitForTiles()) return;
    const [frame] = painter.paneFrames();
    if (frame) for (const comment of list.all) comment.drawMarks(this.context, frame);
  }
}
