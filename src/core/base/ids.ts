// Every visible ASCII character that needs no escaping in an XML attribute or a JSON text.
const SOUP = "!#$%()*+,-./:;=?@[]^_`{|}~ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
const ID_LENGTH = 20;

export function genUid(): string {
  let id = "";
  while (id.length < ID_LENGTH) id += SOUP[Math.floor(Math.random() * SOUP.length)];
  return id;
}

genUid.soup_ = SOUP;
