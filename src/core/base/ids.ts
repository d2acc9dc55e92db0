// Every visible ASCII character that needs no escaping in an XML attribute or a JSON text.
const SOUP = "!#$%()*+,-./:;=?@[]^_`{|}~ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
const ID_LENGTH = 20;

export function genUid(): string {
  return Array.from({ length: ID_LENGTH }, () => SOUP[Math.floor(Math.random() * SOUP.length)]).join("");
}

genUid.soup_ = SOUP;
