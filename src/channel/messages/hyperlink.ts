import type { MessageHandler } from './message-handler';

const marker = ' coordinates: ';

/** In a spreadsheet the core adds the cell that holds the link. */
export const onHyperlinkClicked: MessageHandler = ({ map }, payload) => {
  const text = payload.slice(1);
  const end = text.indexOf(marker);
  const hasCoordinates = end >= 0;
  map.fire('hyperlinkclicked', {
    url: hasCoordinates ? text.slice(0, end) : text,
    coordinates: hasCoordinates ? text.slice(end + marker.length) : '',
  });
};
