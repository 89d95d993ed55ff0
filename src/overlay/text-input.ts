export class TextInput {}
