import { imageAddress } from '../base/resource-address';

/** The user's picture, or a figure in the user's colour. */
export function createAvatar(color: string, avatar?: string): HTMLImageElement {
  const figure = imageAddress('user.svg');
  const image = document.createElement('img');
  image.className = avatar ? 'avatar-img' : 'avatar-img user-info';
  image.alt = '';
  image.style.borderColor = color;
  image.src = avatar ?? figure;
  image.addEventListener('error', () => (image.src = figure), { once: true });
  return image;
}
