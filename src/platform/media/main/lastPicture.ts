const [FILE_HEAD, TAG_HEAD, TAG_END] = [13, 11, 4];
const PICTURE_TAG = 9;

/** Keeps of an FLV file what shows its last picture to somebody who comes later. */
export class LastPicture {
  /** Up to the first picture: all that a decoder needs to know. */
  #head: Buffer[] = [];
  /** Since the last whole picture. */
  #group: Buffer[] = [];
  #rest: Buffer = Buffer.alloc(0);
  #begin = FILE_HEAD;

  take(data: Buffer): void {
    this.#rest = Buffer.concat([this.#rest, data]);
    while (this.#rest.length >= this.#begin + TAG_HEAD + 2) {
      const end = this.#begin + TAG_HEAD + this.#rest.readUIntBE(this.#begin + 1, 3) + TAG_END;
      if (this.#rest.length < end) return;
      this.#keep(this.#rest.subarray(0, end), this.#rest.subarray(this.#begin));
      this.#rest = this.#rest.subarray(end);
      this.#begin = 0;
    }
  }

  get file(): Buffer {
    return Buffer.concat([...this.#head, ...this.#group]);
  }

  #keep(part: Buffer, tag: Buffer): void {
    const isPicture = tag[0] === PICTURE_TAG && tag[TAG_HEAD + 1] === 1;
    if (isPicture && tag[TAG_HEAD]! >> 4 === 1) this.#group = [];
    if (isPicture) this.#group.push(part);
    else if (this.#group.length === 0) this.#head.push(part);
  }
}
