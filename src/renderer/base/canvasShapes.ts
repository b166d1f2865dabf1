/** Draws the image into the square around a circle, cut to the circle. */
export function drawCircleImage(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  image: CanvasImageSource,
): void {
  canvas.save();
  canvas.beginPath();
  canvas.arc(x + radius, y + radius, radius, 0, 2 * Math.PI);
  canvas.clip();
  canvas.drawImage(image, x, y, 2 * radius, 2 * radius);
  canvas.restore();
}

export function fillRoundedRect(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  colour: string,
): void {
  canvas.save();
  canvas.beginPath();
  canvas.roundRect(x, y, width, height, radius);
  canvas.fillStyle = colour;
  canvas.fill();
  canvas.restore();
}
