console.log("Nothing to run yet.");
