import { Point } from '../base/geometry';
import type { DragInput } from '../map/draggable';
import { Marker } from '../overlay/marker';
import type { Comment } from './comment';

/** Stands for a comment on its slide, and can be dragged to another place there. */
export class SlideMarker {
  private readonly marker: Marker;
  private isDragged = false;

  constructor(private readonly comment: Comment) {
    const { docLayer } = comment;
    this.marker = new Marker(
      { lat: 0, lng: 0 },
      { className: 'annotation-marker', draggable: docLayer.map.isPermissionEditForComments() },
    );
    this.marker.on('dragstart', () => (this.isDragged = true));
    this.marker.on('dragend', ({ originalEvent }) => this.drop(originalEvent));
  }

  show(): void {
    const { comment, marker } = this;
    // The user has it in hand.
    if (this.isDragged) return;
    const [x, y] = comment.data.rectangle!;
    marker.setLatLng(comment.docLayer.twipsToLatLng(new Point(x, y + comment.yAddition)));
    marker.element.title = comment.data.author;
    marker.element.style.setProperty('--author', comment.comments.authors.colorOf(comment.data.author));
    comment.docLayer.map.addLayer(marker);
  }

  hide(): void {
    // Taking it off the map ends a drag, too.
    this.isDragged = false;
    this.comment.docLayer.map.removeLayer(this.marker);
  }

  /** A quick drag leaves the marker behind the pointer. */
  private moveUnder(pointer: DragInput): void {
    if ('touches' in pointer) return;
    const { marker, comment } = this;
    const { x, y } = marker.dragging!.draggable.startOffset;
    const corner = { clientX: pointer.clientX - x, clientY: pointer.clientY - y };
    marker.setLatLng(comment.docLayer.map.mouseEventToLatLng(corner));
  }

  /** The comment moves when the core says so. */
  private drop(release: DragInput): void {
    if (!this.isDragged) return;
    this.isDragged = false;
    this.moveUnder(release);
    const { comments, data, yAddition } = this.comment;
    const { x, y } = comments.docLayer.latLngToTwips(this.marker.getLatLng());
    const isSent = comments.commands.sendOnSlide(data, '.vyn:EditAnnotation', {
      Id: { type: 'string', value: data.id },
      PositionX: { type: 'int32', value: Math.round(x) },
      PositionY: { type: 'int32', value: Math.round(y - yAddition) },
    });
    if (!isSent) this.show();
  }
}
