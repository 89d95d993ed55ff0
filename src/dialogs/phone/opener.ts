import { bars } from '../../kit/toolbar';

/** What the phone's panel was opened for from the page's own buttons and menus. */
export type PanelContent = 'format' | 'insertion' | 'comments' | 'pageSetup' | 'menu';

/** The buttons of the bar "actionbar" that open and close it. */
export const panelButtons = {
  mobile_wizard: 'format',
  insertion_mobile_wizard: 'insertion',
  comment_wizard: 'comments',
} as const;
export type PanelButton = keyof typeof panelButtons;

export function buttonOf(panel: PanelContent | undefined): PanelButton | undefined {
  return (Object.keys(panelButtons) as PanelButton[]).find((button) => panelButtons[button] === panel);
}

/** Closes the panel the way its user would, so that what opened it knows. */
export function pressOpener(): void {
  const button = buttonOf(app.phonePanelShows);
  if (button) bars.get('actionbar')?.click(button);
  else if (app.phonePanelShows === 'menu') document.getElementById('main-menu-state')?.click();
}
