/** What the developer pages take from here, so that it stands in none of them. */
window.settings = {
  /** Handed to the editor, and offered as a new one to send. Servers that ask for a token need theirs here. */
  accessToken: '',
  /** Host and port of the server whose editor "framed.html" shows. Without one, it is the server of that page. */
  developmentServer: '',
};
