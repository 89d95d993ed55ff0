export { TileCoordData } from '../base/tile-coords';
